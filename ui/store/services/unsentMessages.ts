import { STORAGE_KEYS } from '@/constants/storageKeys'
import type { Message } from '@/types'
import { createUserRecords } from '@/utils/userRecords'

/**
 * Until the server has a message it exists only on this computer. It is stored, so that a user who quits or is signed out
 * before that finds it again. Its status is "sending" until the user was told that it has failed.
 */
const unsent = createUserRecords<Message>(STORAGE_KEYS.preferences.unsentMessagePrefix)

/** The stored messages of this session, by id. */
const stored = new Map<string, Message>()

export function keepUnsent(message: Message): void {
  stored.set(message.id, message)
  unsent.keep(message.fromId, message)
}

/** Stores the new state of a message, if it is one of the stored. */
export function updateUnsent(message: Message): void {
  if (stored.has(message.id)) keepUnsent(message)
}

/** For a message that the server has, that was recalled, or whose text is still in the draft. */
export function forgetUnsent(messageId: string): void {
  const message = stored.get(messageId)
  if (!message) return
  stored.delete(messageId)
  unsent.forget(message.fromId, messageId)
}

/** The messages of a user that the server may not have. */
export function readUnsent(userId: string): Message[] {
  const messages = unsent.read(userId).filter(({ chatId }) => !!chatId)
  for (const message of messages) stored.set(message.id, message)
  return messages
}
