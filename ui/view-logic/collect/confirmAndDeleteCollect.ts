import { hookTranslate } from '@/locales'
import { deleteCollect } from '@/store/services/collectedMessages'
import type { Collect } from '@/types'
import { askToConfirm } from '@/view-logic/platform/askToConfirm'
import { showApiErrorMessage } from '@/view-logic/platform/showApiErrorMessage'

/** Deletes a favourite after a confirmation. Returns true if it is deleted. */
export async function confirmAndDeleteCollect(collect: Collect): Promise<boolean> {
  const question = {
    text: hookTranslate('collect.dialogs.deleteConfirm.message'),
    title: hookTranslate('common.dialog.deleteTitle'),
  }
  if (!collect.id || !(await askToConfirm(question))) return false
  try {
    await deleteCollect(collect.id, collect)
    return true
  } catch (error) {
    console.error('Favourite not deleted:', error)
    showApiErrorMessage(error, 'errors.api.default')
    return false
  }
}
