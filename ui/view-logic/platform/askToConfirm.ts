import { ElMessageBox } from 'element-plus'
import { h } from 'vue'
import { hookTranslate } from '@/locales'

interface Question {
  text: string
  title?: string
  type?: 'warning' | 'info'
  /** What the button does, where that is not clear. */
  confirmText?: string
  /**
   * Of work that goes on whatever page is open: no change of page takes the question away, and no key or click answers it
   * that was meant for something else.
   */
  isLasting?: boolean
  /** It can't be undone: a key that is held down for too long doesn't do it. */
  isFinal?: boolean
}

/** Asks before something is done; false when the user would rather not. */
export const askToConfirm = ({
  text,
  title = hookTranslate('common.dialog.confirm'),
  type = 'warning',
  confirmText = hookTranslate('common.actions.confirm'),
  isLasting = false,
  isFinal = false,
}: Question): Promise<boolean> =>
  new Promise((resolve) => {
    // A box that somebody else closes tells nobody but its content.
    const message = () => h('p', { onVnodeUnmounted: () => setTimeout(resolve, 0, false) }, text)
    ElMessageBox.confirm(message, title, {
      type,
      confirmButtonText: confirmText,
      cancelButtonText: hookTranslate('common.actions.cancel'),
      // The second half of a double click is no answer.
      closeOnClickModal: false,
      closeOnHashChange: !isLasting,
      autofocus: !isLasting && !isFinal,
    }).then(
      () => resolve(true),
      () => resolve(false),
    )
  })
