import { ElMessage } from 'element-plus'
import { hookTranslate } from '@/locales'

let toast: ReturnType<typeof ElMessage> | undefined
let running = 0

/** Shows one toast for all running uploads. Call the returned function when an upload has ended. */
export function showUploadingToast(): () => void {
  running += 1
  toast ??= ElMessage({ type: 'info', message: hookTranslate('common.upload.errors.uploading'), duration: 0 })
  return () => {
    running -= 1
    if (running > 0) return
    toast?.close()
    toast = undefined
  }
}

/** Closes the toast at sign-out. */
export function hideUploadingToast(): void {
  toast?.close()
  toast = undefined
}
