import { ElMessageBox } from 'element-plus'
import { hookTranslate } from '@/locales'

interface Question {
  text: string
  title?: string
  type?: 'warning' | 'info'
  /** What the button does, where that is not clear. */
  confirmText?: string
}

/** Asks before something is done; false when the user would rather not. */
export const askToConfirm = ({
  text,
  title = hookTranslate('common.dialog.confirm'),
  type = 'warning',
  confirmText = hookTranslate('common.actions.confirm'),
}: Question): Promise<boolean> =>
  ElMessageBox.confirm(text, title, {
    type,
    confirmButtonText: confirmText,
    cancelButtonText: hookTranslate('common.actions.cancel'),
    // The second half of a double click is no answer.
    closeOnClickModal: false,
  }).then(
    () => true,
    () => false,
  )
