import { defineAsyncComponent } from 'vue'
import { resolveShowTiqmail } from '@/config/sysConfig'
import type { IHomeViewPlugin, IMessageListenerPlugin } from '@/plugins'
import { useSysConfigStore } from '@/store/sysConfigStore'
import { useMailStore } from './store/mailStore'
import { saveUnsavedMails } from './store/unsavedMails'
import { IMailListener } from './view-logic/newMailListener'

class TiqMailHomeViewPlugin implements IHomeViewPlugin {
  component = defineAsyncComponent(() => import('./components/TiqMailComponents.vue'))
  isVisible = (): boolean => resolveShowTiqmail(useSysConfigStore().sysConfig)
  badgeCount = (): number => useMailStore().unReadCount
}

export const homeViewPlugins = (): IHomeViewPlugin[] => [new TiqMailHomeViewPlugin()]

export const messageListenerPlugins = (): IMessageListenerPlugin[] => [new IMailListener()]

export function endSession(): Promise<unknown> {
  useMailStore().resetState()
  return saveUnsavedMails()
}
