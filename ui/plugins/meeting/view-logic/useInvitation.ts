import { onScopeDispose, watch } from 'vue'
import { messageError, messageInfo, messageSuccess } from '@/constants/toasts'
import { ChatType } from '@/enum'
import { hookTranslate } from '@/locales'
import { whenDelivered } from '@/store/services/optimisticSend'
import type { User } from '@/types'
import { MeetingApi } from '../api/MeetingApi'
import { useMeetingStore } from '../store/meetingStore'
import type { MeetingType } from '../types'
import { sendMeetingMessage, sendToEach } from '../utils/sendMeetingMessage'
import { openMeetingUserPicker } from './meetingPicker'

interface InvitationOptions {
  meetingId: string
  type: MeetingType
  /** The group whose chat the meeting was joined from, else empty. */
  bisId: string
}

/** Lets the host invite more people to the running meeting. */
export function useInvitation(options: () => InvitationOptions) {
  const store = useMeetingStore()

  async function invite(chosen: readonly User[]): Promise<void> {
    const { meetingId, bisId } = options()
    const isInvited = ({ id }: User): boolean => !!store.meetingInfo?.userList?.some((user) => user.id === id)
    const added = chosen.filter((user) => !isInvited(user))
    const done = hookTranslate('plugins.meeting.index.messages.inviteSuccess')
    if (!added.length) return messageInfo(done)
    try {
      await MeetingApi.inviteUsers(
        meetingId,
        added.map(({ id }) => id),
      )
    } catch (error) {
      console.error('Invite failed:', error)
      messageError(hookTranslate('plugins.meeting.index.messages.inviteFailed'))
      throw error
    }
    if (store.meetingInfo?.id === meetingId) {
      const { meetingInfo } = store
      const meeting = { ...meetingInfo, userList: [...(meetingInfo.userList ?? []), ...added] }
      store.setMeetingInfo(meeting)
      const cards = sendToEach(added, meeting)
      if (bisId) cards.push(sendMeetingMessage(bisId, ChatType.GROUP, meeting))
      void whenDelivered(cards).then(({ length }) => length === cards.length && messageSuccess(done))
    } else messageSuccess(done)
  }

  let closePicker = (): void => {}
  onScopeDispose(() => closePicker())
  // Only the host may invite: close the picker when the role is transferred.
  watch(
    () => store.meetingInfo?.masterId,
    () => closePicker(),
  )

  return {
    handleInvite(): void {
      const { type, bisId } = options()
      const initialUsers = store.meetingInfo?.userList
      if (initialUsers) closePicker = openMeetingUserPicker({ type, bisId, initialUsers, onConfirm: invite })
    },
  }
}
