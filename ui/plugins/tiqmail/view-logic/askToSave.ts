import { ElMessageBox } from 'element-plus'
import { hookTranslate } from '@/locales'

/** Asks whether to save an unsaved mail. "close" means that the user closed the dialog without an answer. */
export const askToSave = (key: 'saveDraft' | 'leaveUnsaved'): Promise<'save' | 'discard' | 'close'> =>
  ElMessageBox.confirm(
    hookTranslate(`plugins.tiqmail.compose.confirm.${key}`),
    hookTranslate('plugins.tiqmail.common.confirmTitle'),
    {
      type: 'warning',
      confirmButtonText: hookTranslate('common.actions.save'),
      cancelButtonText: hookTranslate('common.actions.discard'),
      distinguishCancelAndClose: true,
      // The second click of a double click would close the dialog.
      closeOnClickModal: false,
      // With the browser's back button the address changes before this dialog opens, and again if the user stays.
      closeOnHashChange: false,
    },
  ).then(
    () => 'save',
    (action: unknown) => (action === 'cancel' ? 'discard' : 'close'),
  )
