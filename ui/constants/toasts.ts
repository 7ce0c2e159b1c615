import { ElMessage, type MessageHandler, type MessageOptions } from 'element-plus'
import { UI_KIT_OVERLAY_Z_INDEX } from './stacking'

// Stores and frame handlers have no view of their own; their toasts show above whatever is open.
// The same words again only count up: when a folder can't be fetched, each of its files says so.
const overlayMessageOptions = { zIndex: UI_KIT_OVERLAY_Z_INDEX, grouping: true }

type ToastType = 'success' | 'error' | 'warning' | 'info'

/** `more` is for toasts that hold more than words. */
export const toast = (
  type: ToastType,
  message: MessageOptions['message'],
  more?: Partial<MessageOptions>,
): MessageHandler => ElMessage({ ...overlayMessageOptions, type, message, ...more })

const say =
  (type: ToastType) =>
  (message: string): void => {
    toast(type, message)
  }
export const messageSuccess = say('success')
export const messageError = say('error')
export const messageWarning = say('warning')
export const messageInfo = say('info')
