import { STORAGE_KEYS } from '@/constants/storageKeys'
import type { Message } from '@/types'
import { StorageService } from '@/utils/storage'

/**
 * Until the server has a message it exists here alone. So it is kept on this computer: whoever quits meanwhile, or loses
 * the sign-in, finds it again as one that has failed.
 */
const prefixOf = (userId: string): string => `${STORAGE_KEYS.preferences.unsentMessagePrefix}:${userId}:`

/** Where each one is kept, by its id. */
const places = new Map<string, string>()

export function keepUnsent(message: Message): void {
  const place = prefixOf(message.fromId) + message.id
  places.set(message.id, place)
  StorageService.writeJson('local', place, message)
}

/** The server has it, its sender has taken it back, or its words wait elsewhere. */
export function forgetUnsent(messageId: string): void {
  const place = places.get(messageId)
  if (!place) return
  places.delete(messageId)
  StorageService.removeLocal(place)
}

/** What this user has sent from here and the server may not have. */
export function readUnsent(userId: string): Message[] {
  const kept = StorageService.localKeys().filter((place) => place.startsWith(prefixOf(userId)))
  return kept.flatMap((place) => {
    const message = StorageService.readJson('local', place) as Message | null
    if (!message?.id || !message.chatId) return []
    places.set(message.id, place)
    return [message]
  })
}
