import { useEventListener } from '@vueuse/core'
import { type MaybeRefOrGetter, nextTick, onBeforeUnmount, onMounted, ref, shallowRef, toValue, watch } from 'vue'
import { useChatStore } from '@/store/chatStore'
import type { Message } from '@/types'
import { scrollChatMessageListToBottom } from '@/utils/messageListBridge'
import { BOTTOM_THRESHOLD_PX } from './useChatMessageVirtualList'
import { watchedFilms } from './watchedFilms'

/** So many of the latest arrivals can be heard: after a long time away, nobody listens to more. */
const HEARD_COUNT = 5

/** What has come in since; messages loaded from before the first known one are no news. */
function arrivedSince(messages: readonly Message[], before: readonly Message[]): readonly Message[] {
  // A conversation begins with one message; several are loaded from its history.
  if (!before.length) return messages.length === 1 ? messages : []
  const known = new Set(before.map(({ id }) => id))
  const firstKnown = messages.findIndex(({ id }) => known.has(id))
  return messages.filter(({ id }, place) => place > firstKnown && !known.has(id))
}

/** Whether the reader is at the newest message of the open chat, how many have come in since they left it, and which. */
export function useChatScrollPosition(messageList: MaybeRefOrGetter<readonly Message[]>) {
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

  /** To the list as it stands now: each chat has one of its own. */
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

  watch(
    () => toValue(messageList),
    async (messages, before) => {
      const isOtherChat = before.length > 0 && messages[0]?.chatId !== before[0]?.chatId
      const arrived = isOtherChat ? [] : arrivedSince(messages, before)
      const last = messages.at(-1)
      latestArrivals.value = [...latestArrivals.value, ...arrived]
        .filter(({ mine, chatId }) => !mine && chatId === last?.chatId)
        .slice(-HEARD_COUNT)
      const isSent = !isOtherChat && last?.localStatus === 'sending' && last.id !== before.at(-1)?.id
      const isReadingBack = !isAtBottom.value && list.value?.isConnected
      // What arrives leads nobody down who looks at something further up. Thousands may come, and measuring is dear.
      if (isReadingBack && arrived.length && !isSent) {
        pendingNewCount.value += arrived.length
        return
      }
      // Once the list has been drawn it has followed.
      await follow()
      if (isSent) await scrollToBottomAndClear()
      else if (!isAtBottom.value) pendingNewCount.value += arrived.length
    },
  )

  // What the reader of older messages looks at must stay in the list, and so must a film that goes on.
  watch(
    () => !isAtBottom.value || watchedFilms.size > 0,
    (isReadingBack) => chatStore.setReadingBack(isReadingBack),
  )

  onMounted(follow)
  onBeforeUnmount(() => chatStore.setReadingBack(false))

  return { isAtBottom, pendingNewCount, latestArrivals, scrollToBottomAndClear }
}
