import { MessageType } from '@/enum'
import { useChatStore } from '@/store/chatStore'
import type { Message } from '@/types'

/** A message as it stands now, though a view may hold it from before. Nothing is left of one that was taken back. */
export function currentMessage(message: Message): Message | undefined {
  const { id, chatId, content } = message
  // What comes from no chat, such as a file out of a list, has an id of its own.
  const current = (id && chatId && useChatStore().getMessage(id, chatId)) || message
  if (current.messageType === MessageType.EVENT) return undefined
  // A favourite may say something else by now than the message that it was kept from.
  return current.content === content ? current : { ...current, content }
}

/** The same for many, and for what a bundle will hold that has yet to be sent. */
export function currentMessages(messages: readonly Message[]): Message[] {
  return messages.flatMap((message) => {
    const current = currentMessage(message)
    const { id, extend } = current ?? {}
    if (!current || id || !extend?.messageList) return current ?? []
    const messageList = currentMessages(extend.messageList)
    return messageList.length ? { ...current, extend: { ...extend, messageList } } : []
  })
}
