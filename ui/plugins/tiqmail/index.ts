import { defineAsyncComponent, watch } from 'vue'
import type { IHomeViewPlugin, IMessageListenerPlugin } from '@/plugins'
import { ensureWsStore } from '@/store/wsStore'
import { useMailStore } from './store/mailStore'
import { rescueMails } from './store/rescueMails'
import { saveUnsavedMails } from './store/unsavedMails'
import { isMailEnabled } from './view-logic/isMailEnabled'
import { announceNewMail, IMailListener } from './view-logic/newMailListener'

class TiqMailHomeViewPlugin implements IHomeViewPlugin {
  component = defineAsyncComponent(() => import('./components/TiqMailComponents.vue'))
  isVisible = isMailEnabled
  badgeCount = (): number => useMailStore().unReadCount
}

export const homeViewPlugins = (): IHomeViewPlugin[] => [new TiqMailHomeViewPlugin()]

export const messageListenerPlugins = (): IMessageListenerPlugin[] => [new IMailListener()]

/** Loads the unread count at every connection: the server does not push mail that arrived while the client was offline. */
export function init(): void {
  const connection = ensureWsStore()
  watch(
    () => [connection.connected, connection.hasEverConnected],
    async ([isConnected], [, isReconnected]) => {
      if (!isConnected || !isMailEnabled()) return
      void rescueMails()
      const mailStore = useMailStore()
      const { unReadCount } = mailStore
      await mailStore.loadUnReadCount()
      if (isReconnected && mailStore.unReadCount > unReadCount) announceNewMail()
    },
  )
}

export function endSession(): Promise<unknown> {
  useMailStore().resetState()
  return saveUnsavedMails()
}
