import { defineAsyncComponent } from 'vue'
import { resolveShowFiles } from '@/config/sysConfig'
import type { IHomeViewPlugin } from '@/plugins'
import { useSysConfigStore } from '@/store/sysConfigStore'

class FileHomeViewPlugin implements IHomeViewPlugin {
  component = defineAsyncComponent(() => import('./components/HomeViewLink.vue'))
  isVisible = (): boolean => resolveShowFiles(useSysConfigStore().sysConfig)
}

export const homeViewPlugins = (): IHomeViewPlugin[] => [new FileHomeViewPlugin()]
