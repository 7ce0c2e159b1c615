import { DictUtils } from '@/enum'
import type { Message } from '@/types'
import { nameFaces } from '@/utils/FaceUtils'
import { useSettingStore } from '../settingStore'
import { useWsStore } from '../wsStore'
import { NotificationService } from './NotificationService'

/** What the desktop can do to be noticed. */
export interface AlertControl {
  isWeb: boolean
  flashFrame(): void
  flashIcon(): void
  clearFlashIcon(): void
  notification(options: { content: string }): void
}

/** How new messages make themselves noticed outside the page; nothing happens while no window is bound. */
export class ChatEffectService {
  private static control?: AlertControl

  /** Returns the function that ends it. */
  static bindWindowControl(control: AlertControl): () => void {
    this.control = control
    return () => {
      if (this.control === control) this.control = undefined
    }
  }

  static handleIncomingMessageEffects({ content, notification }: Message, isHeard: boolean): void {
    if (notification) this.notify(nameFaces(content ?? ''))
    if (!isHeard || !useWsStore().blur) return
    this.control?.flashFrame()
    this.control?.flashIcon()
    if (useSettingStore().setting?.canSoundRemind === DictUtils.YES) void NotificationService.playNotificationSound()
  }

  static clearUnreadEffects(): void {
    this.control?.clearFlashIcon()
  }

  static notify(content?: string): void {
    if (content && this.control && !this.control.isWeb) this.control.notification({ content })
  }
}
