import type { Message } from '@/types'
import { mountModalApp } from '@/view-logic/platform/mountModalApp'
import MessageForwardDrawer from './MessageForwardDrawer.vue'

/** Opens the forward drawer. Messages made from the file list have no id. */
export function showForward(messageList: readonly Message[]): void {
  mountModalApp(MessageForwardDrawer, { messageList })
}
