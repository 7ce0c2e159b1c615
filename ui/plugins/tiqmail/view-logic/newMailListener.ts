import { hookTranslate } from '@/locales'
import type { IMessageListenerPlugin } from '@/plugins'
import { ChatEffectService } from '@/store/services/ChatEffectService'
import { useUserStore } from '@/store/userStore'
import type { SendInfo } from '@/types'
import { coalesce } from '@/utils/async'
import { useMailStore } from '../store/mailStore'
import { type MailMessage, MailSendCode } from '../types'
import { isMailEnabled } from './isMailEnabled'

const SILENCE_BETWEEN_NOTICES_MS = 3000

const isOnTiqmailRoute = (): boolean => location.hash.includes('/tiqmail')

/** On mail pages: shows the banner for new mail, and lets the list load again when it opens next. */
export function announceNewMail(): void {
  if (!isOnTiqmailRoute()) return
  const mailStore = useMailStore()
  mailStore.showNewMailBanner()
  mailStore.requestListReload()
}

/** Handles new-mail frames: notification, unread count, banner. */
export class IMailListener implements IMessageListenerPlugin {
  code = MailSendCode.MAIL
  private lastNotice = Number.NEGATIVE_INFINITY
  // Hundreds of mails may arrive at once; one request each would delay everything else.
  private countUnread = coalesce(() => useMailStore().loadUnReadCount())

  listener = ({ message }: SendInfo): Promise<void> | undefined => {
    if (!message || !isMailEnabled()) return
    if ((message as MailMessage).fromId !== useUserStore().user?.id) {
      this.throttledNotification()
      announceNewMail()
    }
    return this.countUnread()
  }

  private throttledNotification(): void {
    const now = performance.now()
    if (now - this.lastNotice <= SILENCE_BETWEEN_NOTICES_MS) return
    this.lastNotice = now
    ChatEffectService.notify(hookTranslate('plugins.tiqmail.notify.newMail', { count: 1 }))
  }
}
