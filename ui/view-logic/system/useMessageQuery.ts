import { computed } from 'vue'
import { useI18n } from 'vue-i18n'
import { MessageQueryApi } from '@/api/MessageQueryApi'
import { ChatType } from '@/enum'
import type { Message } from '@/types'
import { required } from '@/view-logic/list/formRules'
import { useSearchedList } from '@/view-logic/list/useSearchedList'
import { describeApiError } from '@/view-logic/platform/showApiErrorMessage'

interface Chosen {
  id: string
  name: string
}

interface Params {
  chatType: ChatType | ''
  sender: Chosen | null
  /** A group, or the sender's chat partner. */
  chat: Chosen | null
  /** The first and the last day. */
  dateRange: string[] | null
  messageType: string
  searchText: string
}

/** The administrator's search through the messages of a chat. */
export function useMessageQuery() {
  const { t } = useI18n()
  const found = useSearchedList<Params, Message>({
    start: () => ({ chatType: '', sender: null, chat: null, dateRange: null, messageType: '', searchText: '' }),
    fetchPage: ({ sender, chat, dateRange, ...filters }, pageNum, pageSize) => {
      const [startDate, endDate] = dateRange ?? []
      return MessageQueryApi.page({
        ...filters,
        fromId: sender?.id ?? '',
        chatId: chat?.id ?? '',
        pageNum,
        pageSize,
        startDate,
        endDate,
      })
    },
    describeFailure: (error) => describeApiError(error, 'sys.message.messages.loadFailed'),
  })

  const rules = computed(() => {
    const { chatType } = found.queryParams
    const mustBeChosen = (key: string) => [required(t(`sys.message.validation.${key}Required`), 'change')]
    return {
      chatType: mustBeChosen('chatType'),
      chat: chatType ? mustBeChosen('chatId') : [],
      sender: chatType === ChatType.FRIEND ? mustBeChosen('fromId') : [],
    }
  })

  return {
    found,
    rules,
    /** Clears the filters and the results without a request. */
    reset(): void {
      found.clearParams()
      found.clear()
    },
  }
}
