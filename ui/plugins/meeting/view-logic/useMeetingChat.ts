import { computed, ref } from 'vue'
import { MessageApi } from '@/api/MessageApi'
import { resolveMeetingChatMaxLength } from '@/config/sysConfig'
import { ChatType } from '@/enum'
import { hookTranslate } from '@/locales'
import { MessageBuilder } from '@/store/services/MessageBuilder'
import { useSysConfigStore } from '@/store/sysConfigStore'
import { useUserStore } from '@/store/userStore'
import { abortable } from '@/utils/async'
import { useMeetingStore } from '../store/meetingStore'
import { type MeetingMessage, SendCodeMeeting } from '../types'
import { useMissedSignals } from './useMissedSignals'

const EVERYTHING = 999_999

/** Returns name and avatar of a sender, both undefined for users who are neither invited nor in the room. */
export function useMeetingSenders() {
  const store = useMeetingStore()
  const userStore = useUserStore()
  return (userId: string): { name?: string; avatar?: string } => {
    const { name, avatar } =
      store.participants.get(userId) ?? store.meetingInfo?.userList?.find(({ id }) => id === userId) ?? {}
    const { user } = userStore
    return userId === user?.id
      ? { name: hookTranslate('plugins.meeting.index.sidebar.me'), avatar: user.avatar }
      : { name, avatar }
  }
}

/** The chat of the open meeting: its history and what the user writes. */
export function useMeetingChat() {
  const store = useMeetingStore()
  const draft = ref('')
  const maxLength = computed(() => resolveMeetingChatMaxLength(useSysConfigStore().sysConfig))

  useMissedSignals(async function loadHistory(signal) {
    const chatId = store.meetingInfo?.id
    if (!chatId) return
    const earlier = await abortable(MessageApi.list(chatId, '', '', EVERYTHING), signal)
    store.setMessages(
      (earlier ?? []).map(({ fromId, chatType, content = '', timestamp = 0 }) => ({
        chatId,
        chatType,
        fromId,
        content,
        timestamp,
      })),
    )
  })

  function handleSend(): void {
    const chatId = store.meetingInfo?.id
    const content = draft.value.slice(0, maxLength.value).trim()
    if (!chatId || !content) return
    const fromId = useUserStore().user?.id ?? ''
    const message: MeetingMessage = { chatId, chatType: ChatType.GROUP, fromId, content, timestamp: Date.now() }
    // The message appears when the server relays it to all participants.
    if (MessageBuilder.send(SendCodeMeeting.MEETING_MESSAGE, message)) draft.value = ''
  }

  return { draft, maxLength, handleSend }
}
