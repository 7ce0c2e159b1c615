import type { Message } from '@/types'
import { mountModalApp } from '@/view-logic/platform/mountModalApp'
import MessageForwardDrawer from './MessageForwardDrawer.vue'

/** Asks for chats and sends them a copy of each message. The messages may come from anywhere, also without ids. */
export function showForward(messageList: readonly Message[]): void {
  mountModalApp(MessageForwardDrawer, { messageList })
}
