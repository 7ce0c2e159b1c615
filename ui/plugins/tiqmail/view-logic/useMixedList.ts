import { computed, ref } from 'vue'
import { useI18n } from 'vue-i18n'
import type { ListPage } from '@/types'
import type { Mail, MailBox, MailPlace, MailSource } from '../types'
import { useMailList } from './useMailList'

interface Options {
  name: 'starred' | 'trash'
  fetchPage: (pageNum: number, pageSize: number, source: MailSource) => Promise<ListPage<Mail>>
  /** The box that the server returned with the mail. */
  sourceOf: (mail: Mail) => MailBox | undefined
}

/** A list of mails from several boxes, with a filter for one of them. */
export function useMixedList({ name, fetchPage, sourceOf }: Options) {
  const { t } = useI18n()
  const activeFilter = ref<MailSource>('all')
  /** The filter of the rows in the table; it changes when the rows of a new filter have loaded. */
  const shownFilter = ref<MailSource>('all')

  const boxOf = (mail: Mail): MailBox | undefined =>
    sourceOf(mail) ?? (shownFilter.value === 'all' ? undefined : shownFilter.value)
  const placeOf = (mail: Mail): MailPlace => ({ id: mail.id, type: boxOf(mail) })

  const list = useMailList({
    name,
    fetchPage: (pageNum, pageSize) => fetchPage(pageNum, pageSize, activeFilter.value),
    onLoaded() {
      shownFilter.value = activeFilter.value
    },
    placeOf,
  })

  return {
    list,
    activeFilter,
    shownFilter,
    boxOf,
    handleFilterChange: list.resetPageAndSearch,
    contactColumnLabel: computed(() =>
      t(
        {
          all: `plugins.tiqmail.${name}.columns.contact`,
          inbox: 'plugins.tiqmail.inbox.columns.sender',
          outbox: 'plugins.tiqmail.outbox.columns.receiver',
          drafts: 'plugins.tiqmail.drafts.columns.receiver',
        }[shownFilter.value],
      ),
    ),
    getContactName: (mail: Mail): string | undefined =>
      (boxOf(mail) ?? 'inbox') === 'inbox' ? mail.senderName : mail.receiverName || mail.receivers,
  }
}
