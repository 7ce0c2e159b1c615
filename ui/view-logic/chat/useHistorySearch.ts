import { computed, ref, watch } from 'vue'
import { MessageApi } from '@/api/MessageApi'
import type { ChatType } from '@/enum'
import type { Message } from '@/types'
import { toReceivedMessage } from '@/utils/receivedMessage'
import { usePaginatedList } from '@/view-logic/list/usePaginatedList'

const PAGE_SIZE = 100

export interface HistorySearchProps {
  chatId: string
  chatType: ChatType
  fromId: string
  /** The results are visible. */
  showHistory: boolean
}

/**
 * Searches the messages of a chat, page by page. When the chat changes, the filters stay and the results are cleared.
 */
export function useHistorySearch(props: Readonly<HistorySearchProps>) {
  /** First and last day, as "YYYY-MM-DD". */
  const dateRange = ref<string[] | null>(null)
  /** Empty for all types. */
  const messageType = ref('')
  const keyword = ref('')

  async function fetchPage(current: number, size: number) {
    const { chatId, chatType, fromId } = props
    const { records, total } = await MessageApi.page({
      chatId,
      chatType,
      fromId,
      current,
      size,
      searchText: keyword.value,
      messageType: messageType.value,
      dateRange: dateRange.value ?? [],
    })
    // The server returns the newest first; the list shows them last.
    const messages = (records ?? []).map((message): Message => ({ ...toReceivedMessage(message, fromId), chatId }))
    return { content: messages.reverse(), totalElements: total }
  }

  const { list, clear, resetPageAndReload, ...pages } = usePaginatedList(fetchPage, {
    defaultPageSize: PAGE_SIZE,
    onError: (error) => console.error('History not loaded:', error),
  })

  watch(
    [() => `${props.chatType}:${props.chatId}`, () => props.showHistory],
    ([chat, isShown], [before]) => {
      if (chat !== before) clear()
      if (isShown) resetPageAndReload()
    },
    { immediate: true },
  )

  return {
    ...pages,
    dateRange,
    messageType,
    keyword,
    messages: list,
    isFiltered: computed(() => !!(keyword.value.trim() || messageType.value || dateRange.value)),
    search: resetPageAndReload,
    reset(): void {
      dateRange.value = null
      messageType.value = ''
      keyword.value = ''
      resetPageAndReload()
    },
  }
}
