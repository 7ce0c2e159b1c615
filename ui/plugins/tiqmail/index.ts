import { defineAsyncComponent, watch } from 'vue'
import type { IHomeViewPlugin, IMessageListenerPlugin } from '@/plugins'
import { ensureWsStore } from '@/store/wsStore'
import { useMailStore } from './store/mailStore'
import { rescueMails } from './store/rescueMails'
import { saveUnsavedMails } from './store/unsavedMails'
import { isMailOffered } from './view-logic/isMailOffered'
import { IMailListener } from './view-logic/newMailListener'

class TiqMailHomeViewPlugin implements IHomeViewPlugin {
  component = defineAsyncComponent(() => import('./components/TiqMailComponents.vue'))
  isVisible = isMailOffered
  badgeCount = (): number => useMailStore().unReadCount
}

export const homeViewPlugins = (): IHomeViewPlugin[] => [new TiqMailHomeViewPlugin()]

export const messageListenerPlugins = (): IMessageListenerPlugin[] => [new IMailListener()]

/** Nobody tells of mail that came while the client was away, and its badge is in sight before the launcher opens. */
export function init(): void {
  const connection = ensureWsStore()
  watch(
    () => connection.connected,
    (isConnected) => {
      if (!isConnected || !isMailOffered()) return
      void useMailStore().loadUnReadCount()
      void rescueMails()
    },
  )
}

export function endSession(): Promise<unknown> {
  useMailStore().resetState()
  return saveUnsavedMails()
}
