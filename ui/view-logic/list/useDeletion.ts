import { shallowReactive } from 'vue'
import { messageError, messageSuccess } from '@/constants/toasts'
import { hookTranslate } from '@/locales'
import { askToConfirm } from '@/view-logic/platform/askToConfirm'

interface Options {
  remove: (id: string) => Promise<unknown>
  /** Where the catalogue has "deleteSuccess" and "deleteFailed". */
  texts: string
}

/** Deletes records of a list, each once and not without asking. */
export function useDeletion({ remove, texts }: Options) {
  const going = shallowReactive(new Set<string>())
  return {
    isGoing: (id: string): boolean => going.has(id),
    /** Tells whether the record is gone. */
    async confirmDelete(id: string, question: string): Promise<boolean> {
      if (!(await askToConfirm({ title: hookTranslate('common.dialog.deleteTitle'), text: question }))) return false
      if (going.has(id)) return false
      going.add(id)
      try {
        await remove(id)
        messageSuccess(hookTranslate(`${texts}.deleteSuccess`))
        return true
      } catch (error) {
        console.error('Not deleted:', error)
        messageError(hookTranslate(`${texts}.deleteFailed`))
        return false
      } finally {
        going.delete(id)
      }
    },
  }
}
