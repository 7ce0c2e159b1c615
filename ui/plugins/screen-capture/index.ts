import { defineAsyncComponent } from 'vue'
import type { IChatViewPlugin } from '@/plugins'

/** A browser build has no desktop to take pictures of. */
const ScreenshotPlugin: IChatViewPlugin = {
  component: defineAsyncComponent(() => import('./components/ScreenShot.vue')),
  isVisible: () => import.meta.env.VITE_TYPE !== 'WEB',
  handle() {},
}

export const chatViewPlugins = () => [ScreenshotPlugin]
