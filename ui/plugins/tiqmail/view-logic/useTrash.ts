import { useI18n } from 'vue-i18n'
import { messageError, messageSuccess } from '@/constants/toasts'
import { askToConfirm } from '@/view-logic/platform/askToConfirm'
import { BOX_CALLS, MailApi } from '../api/MailApi'
import { useMailStore } from '../store/mailStore'
import type { Mail, MailBox } from '../types'
import { useMixedList } from './useMixedList'

const BOXES: readonly MailBox[] = ['inbox', 'outbox', 'drafts']

/** The trash: restores mails to their boxes or deletes them permanently. */
export function useTrash() {
  const { t } = useI18n()
  const mixed = useMixedList({
    name: 'trash',
    fetchPage: MailApi.getTrash,
    sourceOf: ({ trashSource }) => trashSource,
  })
  const { list, activeFilter, shownFilter } = mixed

  const confirmDeletion = (key: string): Promise<boolean> =>
    askToConfirm({ text: t(key), title: t('common.dialog.deleteTitle') })

  /** Sends one request per box; succeeds only if all of them do. */
  const change = (ask: () => Promise<boolean>[], done: string, failed: string): Promise<void> =>
    list.act(async () => {
      const answers = await Promise.all(ask())
      if (!answers.every(Boolean)) {
        messageError(t(failed))
        return
      }
      messageSuccess(t(done))
      await Promise.all([list.reloadAfterChange(), useMailStore().loadUnReadCount()])
    }, failed)

  /** With a filter, all rows belong to its box, whatever their `trashSource` is. */
  const boxOf = ({ trashSource }: Mail) => (shownFilter.value === 'all' ? trashSource : shownFilter.value)
  const groupIdsBySource = (mails: readonly Mail[]) =>
    BOXES.map((box) => ({ box, ids: mails.filter((mail) => boxOf(mail) === box).map(({ id }) => id) })).filter(
      ({ ids }) => ids.length,
    )

  async function handleRestore(): Promise<void> {
    const groups = groupIdsBySource(list.selectedRows)
    if (!groups.length) return
    await change(
      () => groups.map(({ box, ids }) => BOX_CALLS[box].restore(ids)),
      'plugins.tiqmail.trash.messages.restoreSuccess',
      'plugins.tiqmail.trash.messages.restoreFailed',
    )
  }

  async function handleDelete(): Promise<void> {
    const groups = groupIdsBySource(list.selectedRows)
    if (!groups.length || !(await confirmDeletion('plugins.tiqmail.trash.messages.deleteForeverConfirm'))) return
    await change(
      () => groups.map(({ box, ids }) => BOX_CALLS[box].deleteForGood(ids)),
      'plugins.tiqmail.trash.messages.permanentlyDeleteSuccess',
      'plugins.tiqmail.inbox.messages.deleteFailed',
    )
  }

  async function handleEmpty(): Promise<void> {
    const boxes = activeFilter.value === 'all' ? BOXES : [activeFilter.value]
    if (!(await confirmDeletion('plugins.tiqmail.trash.messages.emptyConfirm'))) return
    await change(
      () => boxes.map((box) => BOX_CALLS[box].empty()),
      'plugins.tiqmail.trash.messages.emptySuccess',
      'plugins.tiqmail.trash.messages.emptyFailed',
    )
  }

  return { ...mixed, handleRestore, handleDelete, handleEmpty }
}
