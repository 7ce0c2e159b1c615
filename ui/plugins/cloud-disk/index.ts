import { defineAsyncComponent } from 'vue'
import { resolveShowCloudDisk } from '@/config/sysConfig'
import type { IHomeViewPlugin } from '@/plugins'
import { useSysConfigStore } from '@/store/sysConfigStore'

class CloudDiskHomeViewPlugin implements IHomeViewPlugin {
  component = defineAsyncComponent(() => import('./components/CloudDiskComponents.vue'))
  isVisible = (): boolean => resolveShowCloudDisk(useSysConfigStore().config)
}

export { endSession } from './store/sessionEnd'
export const homeViewPlugins = (): IHomeViewPlugin[] => [new CloudDiskHomeViewPlugin()]
