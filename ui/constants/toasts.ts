import { ElMessage } from 'element-plus'
import { UI_KIT_OVERLAY_Z_INDEX } from './stacking'

// Stores and frame handlers have no view of their own; their toasts show above whatever is open.
// The same words again only count up: when a folder can't be fetched, each of its files says so.
const overlayMessageOptions = { zIndex: UI_KIT_OVERLAY_Z_INDEX, grouping: true }

type ToastType = 'success' | 'error' | 'warning' | 'info'

export const toast = (type: ToastType, message: string): void => {
  ElMessage({ ...overlayMessageOptions, type, message })
}
export const messageSuccess = (message: string): void => toast('success', message)
export const messageError = (message: string): void => toast('error', message)
export const messageWarning = (message: string): void => toast('warning', message)
export const messageInfo = (message: string): void => toast('info', message)
