import { onScopeDispose, type Ref } from 'vue'
import { DictUtils } from '@/enum'
import { useMailStore } from '../store/mailStore'
import type { Mail } from '../types'
import { TIQMAIL_EVENT_MAIL_READ, tiqmailOn } from '../utils/tiqmailEvents'

/** Reloads a list when it is shown, if needed, and marks mails in it as read while it is hidden. */
export function useTiqmailListActivated(mailList: Readonly<Ref<readonly Mail[]>>, loadMailList: () => Promise<void>) {
  const mailStore = useMailStore()
  let hasBeenShown = false

  function patchMailRead({ id }: { id: string }): void {
    const mail = mailList.value.find((row) => row.id === id)
    if (mail) mail.isRead = DictUtils.YES
  }
  onScopeDispose(tiqmailOn(TIQMAIL_EVENT_MAIL_READ, patchMailRead))

  return {
    async reloadIfNeeded(): Promise<void> {
      mailStore.dismissNewMailBanner()
      const isOutOfDate = mailStore.shouldReloadListOnActivate()
      if (isOutOfDate || !hasBeenShown) {
        hasBeenShown = true
        await loadMailList()
      }
    },
  }
}
