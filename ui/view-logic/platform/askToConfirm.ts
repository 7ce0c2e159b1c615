import { ElMessageBox } from 'element-plus'
import { hookTranslate } from '@/locales'

interface Question {
  text: string
  title?: string
  type?: 'warning' | 'info'
}

/** Asks before something is done; false when the user would rather not. */
export const askToConfirm = ({
  text,
  title = hookTranslate('common.dialog.confirm'),
  type = 'warning',
}: Question): Promise<boolean> =>
  ElMessageBox.confirm(text, title, {
    type,
    confirmButtonText: hookTranslate('common.actions.confirm'),
    cancelButtonText: hookTranslate('common.actions.cancel'),
  }).then(
    () => true,
    () => false,
  )
