import type { SendOptions } from '@/api/WsApi'
import type { ChatType } from '@/enum'
import { useUserStore } from '@/store/userStore'
import { useWsStore } from '@/store/wsStore'
import type { Message, MessageBase } from '@/types'
import { serializeFrame } from '@/utils/serializeFrame'
import { generateMessageId, normalizeForwardExtend, normalizeMessageInbound } from '@/utils/snowflake'

export const MessageBuilder = {
  /** The head that every outgoing message begins with. */
  base: (chatId: string, chatType: ChatType): MessageBase => ({
    id: generateMessageId(),
    chatId,
    fromId: useUserStore().user?.id ?? '',
    chatType,
  }),

  /** True once the frame was sent or waits for the connection. */
  send: (code: string, message?: unknown, options?: SendOptions): boolean =>
    useWsStore().send(serializeFrame(code, message), options),
}

/** A new message that repeats the source in another chat. */
export const buildForwardWireMessage = (
  source: Pick<Message, 'messageType' | 'content' | 'extend'>,
  chatId: string,
  chatType: ChatType,
): Message =>
  normalizeMessageInbound({
    ...MessageBuilder.base(chatId, chatType),
    messageType: source.messageType,
    content: source.content ?? '',
    extend: normalizeForwardExtend(source.messageType, source.extend),
  })
