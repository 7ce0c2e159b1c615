import { ElMessageBox } from 'element-plus'
import { hookTranslate } from '@/locales'

/** What is to become of an unsaved mail. Whoever closes the question has not decided. */
export const askToSave = (key: 'saveDraft' | 'leaveUnsaved'): Promise<'save' | 'discard' | 'close'> =>
  ElMessageBox.confirm(
    hookTranslate(`plugins.tiqmail.compose.confirm.${key}`),
    hookTranslate('plugins.tiqmail.common.confirmTitle'),
    {
      type: 'warning',
      confirmButtonText: hookTranslate('common.actions.save'),
      cancelButtonText: hookTranslate('common.actions.discard'),
      distinguishCancelAndClose: true,
      // The second half of a double click is no answer.
      closeOnClickModal: false,
      // On the way back the address has changed already when this asks, and changes again when the writer stays.
      closeOnHashChange: false,
    },
  ).then(
    () => 'save',
    (action: unknown) => (action === 'cancel' ? 'discard' : 'close'),
  )
