import { DictUtils } from '@/enum'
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

interface MessageEffects {
  content?: string
  shouldNotify: boolean
  shouldTip: boolean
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

  static async handleIncomingMessageEffects({ content, shouldNotify, shouldTip }: MessageEffects): Promise<void> {
    if (shouldNotify) this.notify(content)
    if (!shouldTip) return
    const { blur } = useWsStore()
    if (blur) {
      this.control?.flashFrame()
      this.control?.flashIcon()
    }
    await NotificationService.playNotificationSound(useSettingStore().setting?.canSoundRemind === DictUtils.YES, blur)
  }

  static clearUnreadEffects(): void {
    this.control?.clearFlashIcon()
  }

  static notify(content?: string): void {
    if (content && this.control && !this.control.isWeb) this.control.notification({ content })
  }
}
