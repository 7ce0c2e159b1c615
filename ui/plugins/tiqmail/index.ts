import { defineAsyncComponent, watch } from 'vue'
import { resolveShowTiqmail } from '@/config/sysConfig'
import type { IHomeViewPlugin, IMessageListenerPlugin } from '@/plugins'
import { useSysConfigStore } from '@/store/sysConfigStore'
import { ensureWsStore } from '@/store/wsStore'
import { useMailStore } from './store/mailStore'
import { saveUnsavedMails } from './store/unsavedMails'
import { IMailListener } from './view-logic/newMailListener'

const isVisible = (): boolean => resolveShowTiqmail(useSysConfigStore().sysConfig)

class TiqMailHomeViewPlugin implements IHomeViewPlugin {
  component = defineAsyncComponent(() => import('./components/TiqMailComponents.vue'))
  isVisible = isVisible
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
      if (isConnected && isVisible()) void useMailStore().loadUnReadCount()
    },
  )
}

export function endSession(): Promise<unknown> {
  useMailStore().resetState()
  return saveUnsavedMails()
}
