import { defineAsyncComponent, watch } from 'vue'
import type { IHomeViewPlugin, IMessageListenerPlugin } from '@/plugins'
import { ensureWsStore } from '@/store/wsStore'
import { useMailStore } from './store/mailStore'
import { rescueMails } from './store/rescueMails'
import { saveUnsavedMails } from './store/unsavedMails'
import { isMailEnabled } from './view-logic/isMailEnabled'
import { IMailListener } from './view-logic/newMailListener'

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
    () => connection.connected,
    (isConnected) => {
      if (!isConnected || !isMailEnabled()) return
      void useMailStore().loadUnReadCount()
      void rescueMails()
    },
  )
}

export function endSession(): Promise<unknown> {
  useMailStore().resetState()
  return saveUnsavedMails()
}
