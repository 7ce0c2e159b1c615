import { defineAsyncComponent } from 'vue'
import type { IChatViewPlugin } from '@/plugins'

/** Browsers cannot capture the screen. */
const ScreenshotPlugin: IChatViewPlugin = {
  component: defineAsyncComponent(() => import('./components/ScreenShot.vue')),
  isVisible: () => import.meta.env.VITE_TYPE !== 'WEB',
  handle() {},
}

export const chatViewPlugins = () => [ScreenshotPlugin]
