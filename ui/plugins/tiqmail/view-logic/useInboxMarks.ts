import { useI18n } from 'vue-i18n'
import { messageInfo, messageSuccess } from '@/constants/toasts'
import { DictUtils } from '@/enum'
import { MailApi } from '../api/MailApi'
import { useMailStore } from '../store/mailStore'
import type { MailList } from './useMailList'

/** Marks the selected mails of the inbox as read, or all of them. */
export function useInboxMarks(list: MailList) {
  const { t } = useI18n()
  const mailStore = useMailStore()
  const showNoUnreadMail = (): void => messageInfo(t('plugins.tiqmail.inbox.messages.noUnreadMail'))

  async function handleBatchMarkRead(): Promise<void> {
    const ids = list.selectedRows.filter(({ isRead }) => isRead === DictUtils.NO).map(({ id }) => id)
    if (!ids.length) return showNoUnreadMail()
    await list.act(async () => {
      await Promise.all(ids.map((id) => MailApi.markAsRead(id)))
      list.patch(ids, { isRead: DictUtils.YES })
      messageSuccess(t('plugins.tiqmail.inbox.batch.markReadSuccess'))
      await mailStore.loadUnReadCount()
    }, 'plugins.tiqmail.inbox.batch.markReadFailed')
  }

  const handleMarkAllAsRead = (): Promise<void> =>
    list.act(async () => {
      if (await MailApi.markAllAsRead()) messageSuccess(t('plugins.tiqmail.inbox.messages.markAllReadSuccess'))
      else showNoUnreadMail()
      await list.reloadAfterChange()
      await mailStore.loadUnReadCount()
    }, 'plugins.tiqmail.inbox.messages.markAllReadFailed')

  return { handleBatchMarkRead, handleMarkAllAsRead }
}
