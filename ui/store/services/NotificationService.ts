import { resolveNotificationSoundUrl } from '@/config/sysConfig'
import { ChatType, MessageType } from '@/enum'
import { hookTranslate } from '@/locales'
import type { Message } from '@/types'
import { useSysConfigStore } from '../sysConfigStore'

const SILENCE_BETWEEN_SOUNDS_MS = 1000

/** Decides which messages count as unread and which play a sound. */
export class NotificationService {
  private static lastSoundTime = 0

  static async playNotificationSound(): Promise<void> {
    const now = Date.now()
    const silence = now - this.lastSoundTime
    // Negative if the clock was set back: play the sound then.
    if (silence >= 0 && silence < SILENCE_BETWEEN_SOUNDS_MS) return
    this.lastSoundTime = now
    try {
      await new Audio(resolveNotificationSoundUrl(useSysConfigStore().sysConfig)).play()
    } catch (error) {
      console.error(hookTranslate('logs.notification.playSoundFailed'), error)
    }
  }

  /** The user's own messages count only if they are notices. */
  static shouldShowNotification(
    message: Message,
    userId: string | undefined,
    mutedChatIds: readonly string[],
  ): boolean {
    const { chatId, fromId, messageType } = message
    return fromId === userId ? messageType === MessageType.EVENT : !mutedChatIds.includes(chatId)
  }

  /** In groups only mentions of the user play a sound, even if the group is muted. */
  static shouldTip(message: Message, userId: string | undefined, mutedChatIds: readonly string[]): boolean {
    if (message.chatType !== ChatType.GROUP) return this.shouldShowNotification(message, userId, mutedChatIds)
    const { atAll, atUserIds } = message.extend ?? {}
    return !!atAll || (!!userId && Array.isArray(atUserIds) && atUserIds.includes(userId))
  }
}
