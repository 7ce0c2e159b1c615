import { defineStore } from 'pinia'
import { ref, shallowRef } from 'vue'
import { createLatestGuard } from '@/utils/async'
import { MailApi } from '../api/MailApi'
import type { MailPlace } from '../types'

/** State that the mail views share. */
export const useMailStore = defineStore('mail_store', () => {
  const unReadCount = ref(0)
  /** The rows of the list that a mail was opened from, for Previous and Next. */
  const currentMailList = shallowRef<readonly MailPlace[]>([])
  const listReloadPending = ref(false)
  const returnFromDetailPending = ref(false)
  const newMailBannerVisible = ref(false)
  const counts = createLatestGuard()

  /** Keeps the old count if the request fails. */
  async function loadUnReadCount(): Promise<void> {
    const isCurrent = counts.start()
    try {
      const count = await MailApi.getUnreadCount()
      if (isCurrent()) unReadCount.value = count ?? 0
    } catch (error) {
      console.error('Unread mails not counted:', error)
    }
  }

  function neighbour(mail: MailPlace, step: 1 | -1): MailPlace | undefined {
    const place = currentMailList.value.findIndex(
      ({ id, type }) => id === mail.id && [undefined, type].includes(mail.type),
    )
    return place < 0 ? undefined : currentMailList.value[place + step]
  }

  function consumeListReloadFlag(): boolean {
    const isPending = listReloadPending.value
    listReloadPending.value = false
    return isPending
  }

  function consumeReturnFromDetail(): boolean {
    const isPending = returnFromDetailPending.value
    returnFromDetailPending.value = false
    return isPending
  }

  return {
    unReadCount,
    currentMailList,
    listReloadPending,
    returnFromDetailPending,
    newMailBannerVisible,
    loadUnReadCount,
    setCurrentMailList(list: readonly MailPlace[]): void {
      currentMailList.value = list
    },
    /** These return the neighbour's id together with its box. */
    getPreviousMailId: (mail: MailPlace) => neighbour(mail, -1),
    getNextMailId: (mail: MailPlace) => neighbour(mail, 1),
    /** Makes the next list that is shown reload. */
    requestListReload(): void {
      listReloadPending.value = true
      returnFromDetailPending.value = false
    },
    showNewMailBanner(): void {
      newMailBannerVisible.value = true
    },
    dismissNewMailBanner(): void {
      newMailBannerVisible.value = false
    },
    consumeListReloadFlag,
    markReturnFromDetail(): void {
      returnFromDetailPending.value = true
    },
    consumeReturnFromDetail,
    shouldReloadListOnActivate: (): boolean => consumeListReloadFlag() || !consumeReturnFromDetail(),
    resetState(): void {
      counts.cancel()
      unReadCount.value = 0
      currentMailList.value = []
      listReloadPending.value = false
      returnFromDetailPending.value = false
      newMailBannerVisible.value = false
    },
  }
})
