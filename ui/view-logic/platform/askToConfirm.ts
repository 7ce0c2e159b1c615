import { ElMessageBox } from 'element-plus'
import { h } from 'vue'
import { hookTranslate } from '@/locales'

interface Question {
  text: string
  title?: string
  type?: 'warning' | 'info'
  /** The label of the confirm button, if "OK" doesn't say what it does. */
  confirmText?: string
  /** About background work: the dialog stays open when the page changes and takes no focus, so no key answers it by accident. */
  isLasting?: boolean
}

/** Asks the user to confirm an action. Resolves to false if the user cancels or the dialog is closed. */
export const askToConfirm = ({
  text,
  title = hookTranslate('common.dialog.confirm'),
  type = 'warning',
  confirmText = hookTranslate('common.actions.confirm'),
  isLasting = false,
}: Question): Promise<boolean> =>
  new Promise((resolve) => {
    // `ElMessageBox.close()` never settles its promise: resolve to false when the content unmounts.
    const message = () => h('p', { onVnodeUnmounted: () => setTimeout(resolve, 0, false) }, text)
    ElMessageBox.confirm(message, title, {
      type,
      confirmButtonText: confirmText,
      confirmButtonClass: isLasting ? '' : 'is-first',
      cancelButtonText: hookTranslate('common.actions.cancel'),
      // The second click of a double click may hit the backdrop.
      closeOnClickModal: false,
      closeOnHashChange: !isLasting,
      autofocus: !isLasting,
    }).then(
      () => resolve(true),
      () => resolve(false),
    )
  })
