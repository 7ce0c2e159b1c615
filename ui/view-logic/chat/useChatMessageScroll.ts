import { nextTick } from 'vue'
import { ChatUtils } from '@/utils/ChatUtils'
import { scrollChatMessageListToBottom } from './messageListBridge'

export function useChatMessageScroll() {
  return {
    /** Brings the newest message into view, and again once the pictures above it have loaded. */
    async scrollToBottomAfterRender(): Promise<void> {
      await nextTick()
      await scrollChatMessageListToBottom()
      ChatUtils.imageLoad('message-box')
    },
  }
}
