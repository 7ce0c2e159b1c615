import { useI18n } from 'vue-i18n'
import { SensitiveWordApi } from '@/api/SensitiveWordApi'
import { hookTranslate } from '@/locales'
import type { SensitiveWordItem } from '@/types'
import { useDeletion } from '@/view-logic/list/useDeletion'
import { useSearchedList } from '@/view-logic/list/useSearchedList'

export function useSensitiveWords() {
  const { t } = useI18n()
  const words = useSearchedList({
    start: () => ({ keyword: '' }),
    fetchPage: ({ keyword }, page, pageSize) => SensitiveWordApi.page(keyword, page, pageSize),
    describeFailure: () => hookTranslate('sys.sensitive.messages.loadFailed'),
  })
  words.handleQuery()

  const { isDeleting, confirmDelete } = useDeletion({
    remove: (id) => SensitiveWordApi.remove(id),
    texts: 'sys.sensitive.messages',
  })
  async function handleDelete({ id, word }: SensitiveWordItem): Promise<void> {
    if (await confirmDelete(id, t('sys.sensitive.messages.deleteConfirm', { word }))) await words.reload()
  }

  return { words, isDeleting, handleDelete }
}
