import { createEventHook } from '@vueuse/core'
import { messageInfo } from '@/constants/toasts'
import { hookTranslate } from '@/locales'
import type { IMessageListenerPlugin } from '@/plugins'
import { useUserStore } from '@/store/userStore'
import type { SendInfo } from '@/types'
import { useMeetingDrawerStore } from '../store/meetingDrawerStore'
import { useMeetingStore } from '../store/meetingStore'
import {
  type MeetingClose,
  type MeetingMessage,
  type MeetingUpdateMaster,
  type MeetingUpdateScreen,
  SendCodeMeeting,
} from '../types'
import { shouldShowMeetingToast } from '../utils/meetingToasts'

const isMeetingSignalFromSelf = (fromId?: string): boolean => !!fromId && fromId === useUserStore().user?.id

async function nameOf(userId: string): Promise<string> {
  const { userMap, fetchUser } = useUserStore()
  const profile = userMap.get(userId) ?? (await fetchUser(userId).catch(() => undefined))
  return profile?.name || userId
}

export async function announceChange(
  { chatId = '', fromId }: MeetingClose,
  event: 'screenUpdated' | 'masterUpdated',
  userId: string,
): Promise<void> {
  const name = await nameOf(userId)
  if (!isMeetingSignalFromSelf(fromId) && shouldShowMeetingToast(chatId, event))
    messageInfo(hookTranslate(`plugins.meeting.listener.${event}`, { name }))
}

const isOtherMeeting = (meetingId: string): boolean => {
  const { meetingInfo } = useMeetingStore()
  return !!meetingInfo && meetingInfo.id !== meetingId
}

/** Leaves the open meeting, which has ended, and tells the user once unless they ended it. */
export function leaveClosedMeeting(meetingId: string, fromId?: string): void {
  const isNews = !isMeetingSignalFromSelf(fromId) && shouldShowMeetingToast(meetingId, 'closed')
  // `useMeetingStay` watches the status and leaves at once.
  useMeetingStore().markMeetingClosed()
  useMeetingDrawerStore().close()
  if (isNews) messageInfo(hookTranslate('plugins.meeting.listener.closed'))
}

const meetingClosed = createEventHook()
/** Reports the end of any meeting that the user is invited to. */
export const onMeetingClosed = meetingClosed.on

export const MeetingCloseListener: IMessageListenerPlugin = {
  code: SendCodeMeeting.MEETING_CLOSE,
  listener({ message }: SendInfo): void {
    const { chatId, fromId } = (message ?? {}) as MeetingClose
    const open = useMeetingStore().meetingInfo?.id ?? useMeetingDrawerStore().session?.meetingId
    if (chatId && (!open || open === chatId)) leaveClosedMeeting(chatId, fromId)
    void meetingClosed.trigger()
  },
}

export const MeetingUpdateScreenListener: IMessageListenerPlugin = {
  code: SendCodeMeeting.MEETING_UPDATE_SCREEN,
  listener({ message }: SendInfo): Promise<void> | undefined {
    const update = (message ?? {}) as MeetingUpdateScreen
    const { chatId, screenId } = update
    if (!chatId || !screenId || isOtherMeeting(chatId)) return undefined
    useMeetingStore().updateMainScreenUser(screenId)
    return announceChange(update, 'screenUpdated', screenId)
  },
}

export const MeetingUpdateMasterListener: IMessageListenerPlugin = {
  code: SendCodeMeeting.MEETING_UPDATE_MASTER,
  listener({ message }: SendInfo): Promise<void> | undefined {
    const update = (message ?? {}) as MeetingUpdateMaster
    const { chatId, masterId } = update
    if (!chatId || !masterId || isOtherMeeting(chatId)) return undefined
    useMeetingStore().updateMeetingMaster(masterId)
    return announceChange(update, 'masterUpdated', masterId)
  },
}

export const MeetingMessageListener: IMessageListenerPlugin = {
  code: SendCodeMeeting.MEETING_MESSAGE,
  listener({ message }: SendInfo): void {
    const line = message as MeetingMessage | undefined
    const store = useMeetingStore()
    if (line && line.chatId === store.meetingInfo?.id) store.addMessage(line)
  },
}
