import { resolveNotificationSoundUrl } from '@/config/sysConfig'
import { hookTranslate } from '@/locales'
import type { MessageExtend, User } from '@/types'
import { useSysConfigStore } from '../sysConfigStore'

const SILENCE_BETWEEN_SOUNDS_MS = 1000

/** Which messages count as new, and which of them may be heard. */
export class NotificationService {
  static lastSoundTime = 0

  static isAtMine(extend: MessageExtend | undefined, user: Pick<User, 'id'> | null | undefined): boolean {
    if (!user || !extend) return false
    const { atAll, atUserIds } = extend
    return !!atAll || (Array.isArray(atUserIds) && atUserIds.includes(user.id))
  }

  static async playNotificationSound(isAllowed: boolean, isWindowBlurred: boolean): Promise<void> {
    const now = Date.now()
    const silence = now - this.lastSoundTime
    // A clock that was set back must not silence the client until it has caught up.
    const isTooSoon = silence >= 0 && silence < SILENCE_BETWEEN_SOUNDS_MS
    if (!isAllowed || !isWindowBlurred || isTooSoon) return
    this.lastSoundTime = now
    try {
      await new Audio(resolveNotificationSoundUrl(useSysConfigStore().sysConfig)).play()
    } catch (error) {
      console.error(hookTranslate('logs.notification.playSoundFailed'), error)
    }
  }

  /** Whether a message counts as unread. Of my own only the notices do, also in a muted chat. */
  static shouldShowNotification(
    fromId: string,
    userId: string | undefined,
    mutedChatIds: readonly string[],
    chatId: string,
    _isGroup: boolean,
    isEvent: boolean,
  ): boolean {
    return fromId === userId ? isEvent : !mutedChatIds.includes(chatId)
  }

  /** A group is heard only when it speaks to me. */
  static shouldShowGroupSpecialNotification(extend: MessageExtend | undefined, userId: string | undefined): boolean {
    return !!userId && this.isAtMine(extend, { id: userId })
  }
}
