import { ElMessage } from 'element-plus'
import { hookTranslate } from '@/locales'

let toast: ReturnType<typeof ElMessage> | undefined
let running = 0

/** One toast stands for all uploads under way; each closes its share of it. */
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

/** The files of a user who has signed out are nobody's concern. */
export function hideUploadingToast(): void {
  toast?.close()
  toast = undefined
}
