import { defineAsyncComponent } from 'vue'
import { resolveShowAiChat } from '@/config/sysConfig'
import type { IHomeViewPlugin } from '@/plugins'
import { useSysConfigStore } from '@/store/sysConfigStore'
import { useExchangeStore } from './store/exchangeStore'

class AiHomeViewPlugin implements IHomeViewPlugin {
  component = defineAsyncComponent(() => import('./components/AiHomeViewLink.vue'))
  isVisible = (): boolean => resolveShowAiChat(useSysConfigStore().sysConfig)
  badgeCount = (): number => 0
}

export const homeViewPlugins = (): IHomeViewPlugin[] => [new AiHomeViewPlugin()]

export const endSession = (): void => useExchangeStore().reset()
