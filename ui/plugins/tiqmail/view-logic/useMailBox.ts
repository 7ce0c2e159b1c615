import { useI18n } from 'vue-i18n'
import { messageError, messageSuccess } from '@/constants/toasts'
import { askToConfirm } from '@/view-logic/platform/askToConfirm'
import { BOX_CALLS } from '../api/MailApi'
import { useMailStore } from '../store/mailStore'
import type { Mail, MailBox } from '../types'
import { useMailList } from './useMailList'
import { useStars } from './useStars'
import { useTiqmailSearch } from './useTiqmailSearch'

/** The list of one box with its search, deletion and stars. */
export function useMailBox(box: MailBox) {
  const { t } = useI18n()
  const { fetchPage, deleteMails } = BOX_CALLS[box]
  const text = (key: string): string => `plugins.tiqmail.${box}.${key}`
  const placeOf = ({ id }: Mail) => ({ id, type: box })

  const list = useMailList({
    name: box,
    fetchPage: (pageNum, pageSize) => fetchPage(pageNum, pageSize, search.searchStr.value),
    placeOf,
  })
  const search = useTiqmailSearch(list.resetPageAndSearch)

  async function handleBatchDelete(): Promise<void> {
    const mails = list.selectedRows
    const question = t(text('messages.deleteConfirm'), { count: mails.length })
    if (!mails.length || !(await askToConfirm({ text: question, title: t('common.dialog.deleteTitle') }))) return
    await list.act(async () => {
      if (!(await deleteMails(mails.map(({ id }) => id)))) {
        messageError(t(text('messages.deleteFailed')))
        return
      }
      messageSuccess(t(text('messages.deleteSuccess')))
      await list.reloadAfterChange()
      if (box === 'inbox') await useMailStore().loadUnReadCount()
    }, text('messages.deleteFailed'))
  }

  const toggleStar = useStars()
  async function handleStar(mail: Mail): Promise<void> {
    const starred = await toggleStar(placeOf(mail), mail)
    if (starred) list.patch([mail.id], { starred })
  }

  return {
    list,
    ...search,
    handleBatchDelete,
    handleStar,
  }
}
