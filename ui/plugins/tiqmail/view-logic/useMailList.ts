import { computed, onActivated, reactive, ref } from 'vue'
import { useI18n } from 'vue-i18n'
import { useRouter } from 'vue-router'
import { messageError } from '@/constants/toasts'
import type { ListPage } from '@/types'
import { usePaginatedList } from '@/view-logic/list/usePaginatedList'
import { showApiErrorMessage } from '@/view-logic/platform/showApiErrorMessage'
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

/** The state of a mail list: pages, selection and actions on several mails. */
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
      // Reactive rows: read marks and stars change without a reload.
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

  return reactive({
    ...pages,
    name,
    rows,
    loadMailList: reload,
    resetPageAndSearch: resetPageAndReload,
    isBusy,
    /** False while nothing is selected or another action runs. */
    canAct: computed(() => pages.selectedRows.value.length > 0 && !isBusy.value),
    /** Opens a draft in the editor and any other mail in its page, where Previous and Next follow the current rows. */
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
    /** Runs one action at a time and shows why it failed. */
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
    /** Call it after changes that concern other lists, too: they reload when they are shown. */
    async reloadAfterChange(): Promise<void> {
      mailStore.requestListReload()
      if (isActive.value) await reload()
    },
    /** Changes the rows with these ids, if they are still shown. */
    patch(ids: readonly string[], change: Partial<Mail>): void {
      for (const mail of rows.value) if (ids.includes(mail.id)) Object.assign(mail, change)
    },
  })
}
