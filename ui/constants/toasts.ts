import { ElMessage, type MessageHandler, type MessageOptions } from 'element-plus'
import { UI_KIT_OVERLAY_Z_INDEX } from './stacking'

// Above all dialogs. `grouping` counts repeated toasts instead of stacking them, for example one per file of a failed folder.
const overlayMessageOptions = { zIndex: UI_KIT_OVERLAY_Z_INDEX, grouping: true }

let isMuted = false
/** Drops the toasts of the current task, such as those about a request that the sign-out has ended. */
export function muteToasts(): void {
  isMuted = true
  setTimeout(() => {
    isMuted = false
  })
}

type ToastType = 'success' | 'error' | 'warning' | 'info'

/** `more` is for toasts with more than text. */
export const toast = (
  type: ToastType,
  message: MessageOptions['message'],
  more?: Partial<MessageOptions>,
): MessageHandler => (isMuted ? { close() {} } : ElMessage({ ...overlayMessageOptions, type, message, ...more }))

const say =
  (type: ToastType) =>
  (message: string): void => {
    toast(type, message)
  }
export const messageSuccess = say('success')
export const messageError = say('error')
export const messageWarning = say('warning')
export const messageInfo = say('info')
