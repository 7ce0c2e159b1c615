import { computed, ref, watch } from 'vue'
import { MessageApi } from '@/api/MessageApi'
import { resolveMeetingChatMaxLength } from '@/config/sysConfig'
import { ChatType } from '@/enum'
import { hookTranslate } from '@/locales'
import { MessageBuilder } from '@/store/services/MessageBuilder'
import { useSysConfigStore } from '@/store/sysConfigStore'
import { useUserStore } from '@/store/userStore'
import { useMeetingStore } from '../store/meetingStore'
import { type MeetingMessage, SendCodeMeeting } from '../types'

const EVERYTHING = 999_999

/** Who has written in the meeting; nothing of somebody who is neither there nor invited. */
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

/** The chat of the open meeting: what was said before, and what the user says. */
export function useMeetingChat() {
  const store = useMeetingStore()
  const draft = ref('')
  const maxLength = computed(() => resolveMeetingChatMaxLength(useSysConfigStore().sysConfig))

  async function loadHistory(chatId: string): Promise<void> {
    try {
      const earlier = (await MessageApi.list(chatId, '', '', EVERYTHING)) ?? []
      if (store.meetingInfo?.id !== chatId) return
      store.addEarlierMessages(
        earlier.map(({ fromId, chatType, content = '', timestamp = 0 }) => ({
          chatId,
          chatType,
          fromId,
          content,
          timestamp,
        })),
      )
    } catch (error) {
      console.error('Meeting chat not loaded:', error)
    }
  }
  watch(
    () => store.meetingInfo?.id,
    (chatId) => chatId && void loadHistory(chatId),
    { immediate: true },
  )

  function handleSend(): void {
    const chatId = store.meetingInfo?.id
    const content = draft.value.slice(0, maxLength.value).trim()
    if (!chatId || !content) return
    const fromId = useUserStore().user?.id ?? ''
    const message: MeetingMessage = { chatId, chatType: ChatType.GROUP, fromId, content, timestamp: Date.now() }
    // It is shown when the server hands it on to all.
    if (MessageBuilder.send(SendCodeMeeting.MEETING_MESSAGE, message)) draft.value = ''
  }

  return { draft, maxLength, handleSend }
}
