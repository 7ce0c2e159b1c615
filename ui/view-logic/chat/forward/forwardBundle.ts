import { ChatType, MessageType } from '@/enum'
import { hookTranslate } from '@/locales'
import { useUserStore } from '@/store/userStore'
import type { Message } from '@/types'
import { ChatUtils } from '@/utils/ChatUtils'

/** Several messages as one; its new chat and sender come with the sending. */
export interface ForwardBundle extends Message {
  extend: { messageList: Message[] }
}

/** Whose talk it was: whoever has said the given message comes first. A remark stays between the user and this client. */
function nameTalk(message?: Message): string {
  if (message?.chatType !== ChatType.FRIEND) return hookTranslate('chat.forward.groupChat')
  const { user, getMapUser } = useUserStore()
  const names = [user?.name ?? '', getMapUser(message.chatId)?.name ?? '']
  const [from, to] = message.fromId === user?.id ? names : names.reverse()
  return hookTranslate('chat.forward.chatBetween', { from, to })
}

/** `messages` stand in the order in which they were chosen. */
export const buildForwardBundle = (messages: readonly Message[]): ForwardBundle => ({
  id: '',
  chatId: '',
  fromId: '',
  chatType: ChatType.FRIEND,
  messageType: MessageType.FORWARD,
  content: hookTranslate('chat.forward.historyTitle', { name: nameTalk(messages[0]) }),
  mine: false,
  timestamp: Date.now(),
  extend: { messageList: messages.toSorted((one, other) => ChatUtils.compareLargeNumberStrings(one.id, other.id)) },
})
