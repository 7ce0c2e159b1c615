import { computed, onActivated, reactive, ref } from 'vue'
import { useI18n } from 'vue-i18n'
import { useRouter } from 'vue-router'
import { messageError } from '@/constants/toasts'
import type { ListPage } from '@/types'
import { usePaginatedList } from '@/view-logic/list/usePaginatedList'
import { showApiErrorMessage } from '@/view-logic/platform/showApiErrorMessage'
import { useFocusRestoredAfter } from '@/view-logic/platform/useFocusRestoredAfter'
import { useIsActive } from '@/view-logic/platform/useIsActive'
import { useMailStore } from '../store/mailStore'
import type { Mail, MailListName, MailPlace } from '../types'
import { useTiqmailListActivated } from './useTiqmailListActivated'

interface Options {
  name: MailListName
  fetchPage: (pageNum: number, pageSize: number) => Promise<ListPage<Mail>>
  onLoaded?: () => void
  placeOf: (mail: Mail) => MailPlace
}

export type MailList = ReturnType<typeof useMailList>

/** One list of the mail section, as its page shows it. */
export function useMailList({ name, fetchPage, onLoaded, placeOf }: Options) {
  const { t } = useI18n()
  const router = useRouter()
  const mailStore = useMailStore()
  const isActive = useIsActive()

  const {
    list: rows,
    reload,
    resetPageAndReload,
    ...pages
  } = usePaginatedList<Mail>(
    async (pageNum, pageSize) => {
      const { content, totalElements } = await fetchPage(pageNum, pageSize)
      // Read marks and stars change in their rows.
      return { content: content?.map((mail) => reactive(mail)), totalElements }
    },
    {
      onLoaded,
      onError(error) {
        console.error('Mails not loaded:', error)
        if (isActive.value) messageError(t(`plugins.tiqmail.${name}.messages.loadFailed`))
      },
    },
  )

  const { reloadIfNeeded } = useTiqmailListActivated(rows, reload)
  onActivated(() => void reloadIfNeeded())

  const isBusy = ref(false)
  useFocusRestoredAfter(isBusy)

  return reactive({
    ...pages,
    name,
    rows,
    loadMailList: reload,
    resetPageAndSearch: resetPageAndReload,
    isBusy,
    /** Whether there are ticked mails that something can be done with. */
    canAct: computed(() => pages.selectedRows.value.length > 0 && !isBusy.value),
    /** Drafts are written on. From any other mail, Previous and Next walk the rows that are shown now. */
    handleRowClick(mail: Mail): void {
      const place = placeOf(mail)
      if (!place.type) return
      if (place.type === 'drafts') {
        void router.push({ name: 'tiqmail-compose', query: { id: mail.id } })
        return
      }
      mailStore.setCurrentMailList(rows.value.map(placeOf).filter(({ type }) => type))
      void router.push({ name: 'tiqmail-detail', query: { ...place } })
    },
    /** Does something with many mails, one thing at a time, and says why it failed. */
    async act(work: () => Promise<unknown>, failed: string): Promise<void> {
      if (isBusy.value) return
      isBusy.value = true
      try {
        await work()
      } catch (error) {
        console.error('Mails not changed:', error)
        showApiErrorMessage(error, failed)
      } finally {
        isBusy.value = false
      }
    },
    /** After every change that other lists may show as well. */
    async reloadAfterChange(): Promise<void> {
      mailStore.requestListReload()
      if (isActive.value) await reload()
    },
    /** The rows may be others than when the change was asked for. */
    patch(ids: readonly string[], change: Partial<Mail>): void {
      for (const mail of rows.value) if (ids.includes(mail.id)) Object.assign(mail, change)
    },
  })
}
