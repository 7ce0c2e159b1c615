import { resolveNotificationSoundUrl } from '@/config/sysConfig'
import { ChatType, MessageType } from '@/enum'
import { hookTranslate } from '@/locales'
import type { Message } from '@/types'
import { useSysConfigStore } from '../sysConfigStore'

const SILENCE_BETWEEN_SOUNDS_MS = 1000

/** Which messages count as new, and which of them may be heard. */
export class NotificationService {
  private static lastSoundTime = 0

  static async playNotificationSound(): Promise<void> {
    const now = Date.now()
    const silence = now - this.lastSoundTime
    // A clock that was set back must not silence the client until it has caught up.
    if (silence >= 0 && silence < SILENCE_BETWEEN_SOUNDS_MS) return
    this.lastSoundTime = now
    try {
      await new Audio(resolveNotificationSoundUrl(useSysConfigStore().sysConfig)).play()
    } catch (error) {
      console.error(hookTranslate('logs.notification.playSoundFailed'), error)
    }
  }

  /** Of my own messages only the notices do, also in a muted chat. */
  static countsAsUnread(message: Message, userId: string | undefined, mutedChatIds: readonly string[]): boolean {
    const { chatId, fromId, messageType } = message
    return fromId === userId ? messageType === MessageType.EVENT : !mutedChatIds.includes(chatId)
  }

  /** A group is heard only when it speaks to me, and then also when it is muted. */
  static isHeard(message: Message, userId: string | undefined, mutedChatIds: readonly string[]): boolean {
    if (message.chatType !== ChatType.GROUP) return this.countsAsUnread(message, userId, mutedChatIds)
    const { atAll, atUserIds } = message.extend ?? {}
    return !!atAll || (!!userId && Array.isArray(atUserIds) && atUserIds.includes(userId))
  }
}
