import { useEventListener } from '@vueuse/core'
import { type MaybeRefOrGetter, nextTick, onBeforeUnmount, onMounted, ref, shallowRef, toValue, watch } from 'vue'
import { useChatStore } from '@/store/chatStore'
import type { Message } from '@/types'
import { scrollChatMessageListToBottom } from '@/utils/messageListBridge'
import { playingVideos } from './playingVideos'
import { BOTTOM_THRESHOLD_PX } from './useChatMessageVirtualList'

/** Screen readers announce at most this many of the latest new messages. */
const ANNOUNCED_COUNT = 5

/** Returns the new messages; older ones that were loaded from the history don't count. */
function arrivedSince(messages: readonly Message[], previous: readonly Message[]): readonly Message[] {
  const known = new Set(previous.map(({ id }) => id))
  const firstKnown = messages.findIndex(({ id }) => known.has(id))
  return messages.filter(({ id }, place) => place > firstKnown && !known.has(id))
}

/** Whether the open chat is scrolled to its end, how many messages arrived since the reader left it, and the latest ones. */
export function useChatScrollPosition(messageList: MaybeRefOrGetter<readonly Message[]>, isLoading = ref(false)) {
  const chatStore = useChatStore()
  const isAtBottom = ref(true)
  const pendingNewCount = ref(0)
  const latestArrivals = shallowRef<readonly Message[]>([])
  const list = shallowRef<HTMLElement | null>(null)
  useEventListener(list, 'scroll', evaluate, { passive: true })

  function evaluate(): void {
    const box = list.value
    if (!box) return
    isAtBottom.value = box.scrollHeight - box.scrollTop - box.clientHeight <= BOTTOM_THRESHOLD_PX
    if (isAtBottom.value) pendingNewCount.value = 0
  }

  /** Each chat has its own list element: looks it up again. */
  async function follow(): Promise<void> {
    await nextTick()
    list.value = document.getElementById('message-box')
    evaluate()
  }

  async function scrollToBottomAndClear(): Promise<void> {
    await scrollChatMessageListToBottom()
    pendingNewCount.value = 0
    isAtBottom.value = true
  }

  /** Whether the chat turned out to have no history: then the first messages are new, however many come at once. */
  let isNewChat = false
  watch(
    isLoading,
    (isUnderWay) => {
      isNewChat = !isUnderWay && !toValue(messageList).length
    },
    { flush: 'sync' },
  )

  watch(
    () => toValue(messageList),
    async (messages, previous) => {
      const isOtherChat = previous.length > 0 && messages[0]?.chatId !== previous[0]?.chatId
      const isHistory = !previous.length && !isNewChat
      const arrived = isOtherChat || isHistory ? [] : arrivedSince(messages, previous)
      const last = messages.at(-1)
      latestArrivals.value = [...latestArrivals.value, ...arrived]
        .filter(({ mine, chatId }) => !mine && chatId === last?.chatId)
        .slice(-ANNOUNCED_COUNT)
      const isSent = !isOtherChat && last?.localStatus === 'sending' && last.id !== previous.at(-1)?.id
      const isReadingBack = !isAtBottom.value && list.value?.isConnected
      // Don't scroll while the user reads older messages, and skip the layout read, which is slow with thousands of arrivals.
      if (isReadingBack && arrived.length && !isSent) {
        pendingNewCount.value += arrived.length
        return
      }
      // Wait until the list has rendered: it then scrolls to the new end.
      await follow()
      if (isSent) await scrollToBottomAndClear()
      else if (!isAtBottom.value) pendingNewCount.value += arrived.length
    },
  )

  // Don't drop old messages from the list while the user reads them or a video among them plays.
  watch(
    () => !isAtBottom.value || playingVideos.size > 0,
    (isReadingBack) => chatStore.setReadingBack(isReadingBack),
  )

  onMounted(follow)
  onBeforeUnmount(() => chatStore.setReadingBack(false))

  return { isAtBottom, pendingNewCount, latestArrivals, scrollToBottomAndClear }
}
