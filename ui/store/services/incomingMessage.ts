import type { WsApi } from '@/api/WsApi'
import { messageWarning } from '@/constants/toasts'
import { ChatType } from '@/enum'
import { useChatStore } from '@/store/chatStore'
import { useUserStore } from '@/store/userStore'
import type { Message } from '@/types'
import { chatIdOf, toMessage } from '@/utils/receivedMessage'
import { syncServerClock } from '@/utils/serverClock'
import { isWaitingForEcho } from './sendingTimeouts'

const CALL_SIGNALS: ReadonlySet<string> = new Set(['video-call', 'video-close', 'video-busy'])

/** Files a message that the server sent. The chat store does that at once; only what follows may take time. */
export function receiveMessage(sent: Message, wsApi: WsApi): Promise<void> | undefined {
  const me = useUserStore().user?.id
  if (!me) return
  const received = toMessage(sent)
  if (CALL_SIGNALS.has(received.messageType)) {
    console.warn('过滤掉事件消息类型: ', received.messageType)
    return
  }
  const { id, fromId, chatType, content, extend, timestamp } = received
  const chatId = chatIdOf(received, me)
  if (!chatId) throw new Error('A message without a chat.')
  // Old messages come as well after a time without a link.
  if (timestamp && isWaitingForEcho(id)) syncServerClock(timestamp)
  const filed = useChatStore().pushMessage({ ...received, chatId })
  if (fromId === me && extend?.testModeDailyLimit === true && content) messageWarning(content)
  if (id && chatType === ChatType.FRIEND) wsApi.queueAckMessage(me, id)
  return filed
}
