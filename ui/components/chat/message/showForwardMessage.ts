import type { Message } from '@/types'
import { imageViewer } from '@/view-logic/platform/imageViewer'
import { mountModalApp } from '@/view-logic/platform/mountModalApp'

/** Opens a drawer with the messages of a bundle. */
export async function showForwardMessage(message: Message): Promise<void> {
  // A dynamic import, because the drawer can contain bundles itself.
  const { default: MessageList } = await import('./MessageList.vue')
  mountModalApp(MessageList, { message }, { setup: (app) => app.use(imageViewer) })
}
