import { openUserPicker } from '@/components/picker/openUserPicker'
import { hookTranslate } from '@/locales'
import type { UserPickerOptions } from '@/view-logic/picker/userPickerOptions'
import type { MeetingType } from '../types'

/** The maximum number of participants, including the creator. */
export const MEETING_USER_SELECT_MAX = 20

interface MeetingUsers extends Pick<UserPickerOptions, 'bisId' | 'initialUsers'> {
  type: MeetingType
}

/**
 * Picker options for the participants of a meeting: the members of its group, else friends. The group is unknown if the
 * meeting was joined from the schedule.
 */
export function meetingPickerOptions({ type, ...chosen }: MeetingUsers) {
  const isGroup = type === 'group' && !!chosen.bisId
  return {
    ...chosen,
    type: isGroup ? 'group' : 'friend',
    preset: isGroup ? 'groupMembers' : 'meeting',
    maxUsers: MEETING_USER_SELECT_MAX,
    confirmText: hookTranslate('plugins.meeting.userSelect.actions.confirm'),
  } satisfies Partial<UserPickerOptions>
}

export const openMeetingUserPicker = ({
  onConfirm,
  ...users
}: MeetingUsers & Pick<UserPickerOptions, 'onConfirm'>): (() => void) =>
  openUserPicker({
    ...meetingPickerOptions(users),
    container: 'dialog',
    title: hookTranslate('plugins.meeting.userSelect.title'),
    onConfirm,
  })
