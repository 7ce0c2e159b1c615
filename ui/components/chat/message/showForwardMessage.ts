import type { Message } from '@/types'
import { imageViewer } from '@/view-logic/platform/imageViewer'
import { mountModalApp } from '@/view-logic/platform/mountModalApp'

/** Opens the messages of a bundle in a drawer. */
export async function showForwardMessage(message: Message): Promise<void> {
  // The drawer shows bundles too: loaded only now, the two can know each other.
  const { default: MessageList } = await import('./MessageList.vue')
  mountModalApp(MessageList, { message }, { setup: (app) => app.use(imageViewer) })
}
