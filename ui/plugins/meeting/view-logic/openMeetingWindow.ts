import { messageError, messageWarning } from '@/constants/toasts'
import { hookTranslate } from '@/locales'
import { createLatestGuard } from '@/utils/async'
import { MeetingApi } from '../api/MeetingApi'
import { useMeetingDrawerStore } from '../store/meetingDrawerStore'
import type { MeetingType } from '../types'
import { isMeetingEnded } from '../utils/meetingStatus'

interface MeetingToOpen {
  id: string
  type?: MeetingType
  /** The group whose chat the meeting is joined from. */
  bisId?: string
}

const joins = createLatestGuard()

/** Opens a meeting in the drawer, unless it has ended. A later call replaces one that is still loading. */
export async function openMeetingWindow({ id, type = 'friend', bisId = '' }: MeetingToOpen): Promise<void> {
  if (!id) return
  joins.cancel()
  const isCurrent = joins.start()
  try {
    const { status, endStatus } = await MeetingApi.get(id)
    if (!isCurrent()) return
    if (isMeetingEnded(status, endStatus)) messageWarning(hookTranslate('plugins.meeting.messageCard.messages.ended'))
    else useMeetingDrawerStore().open({ meetingId: id, type, bisId })
  } catch (error) {
    console.error('Meeting not loaded:', error)
    if (isCurrent()) messageError(hookTranslate('plugins.meeting.manage.detail.loadFailed'))
  }
}
