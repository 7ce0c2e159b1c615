import { defineAsyncComponent } from 'vue'
import type { IHomeViewPlugin } from '@/plugins'

class Oauth2HomeViewPlugin implements IHomeViewPlugin {
  component = defineAsyncComponent(() => import('./components/Oauth2Components.vue'))
  isVisible = (): boolean => true
  badgeCount = (): number => 0
}

export const homeViewPlugins = (): IHomeViewPlugin[] => [new Oauth2HomeViewPlugin()]
