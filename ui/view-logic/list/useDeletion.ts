import { shallowReactive } from 'vue'
import { messageError, messageSuccess } from '@/constants/toasts'
import { hookTranslate } from '@/locales'
import { askToConfirm } from '@/view-logic/platform/askToConfirm'

interface Options {
  remove: (id: string) => Promise<unknown>
  /** Catalogue key with the texts "deleteSuccess" and "deleteFailed". */
  texts: string
}

/** Deletes records of a list after a confirmation, each once. */
export function useDeletion({ remove, texts }: Options) {
  const deleting = shallowReactive(new Set<string>())
  return {
    isDeleting: (id: string): boolean => deleting.has(id),
    /** Returns true if the record is deleted. */
    async confirmDelete(id: string, question: string): Promise<boolean> {
      if (!(await askToConfirm({ title: hookTranslate('common.dialog.deleteTitle'), text: question }))) return false
      if (deleting.has(id)) return false
      deleting.add(id)
      try {
        await remove(id)
        messageSuccess(hookTranslate(`${texts}.deleteSuccess`))
        return true
      } catch (error) {
        console.error('Not deleted:', error)
        messageError(hookTranslate(`${texts}.deleteFailed`))
        return false
      } finally {
        deleting.delete(id)
      }
    },
  }
}
