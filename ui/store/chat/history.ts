import { shallowReactive, toRaw } from 'vue'
import { MessageApi } from '@/api/MessageApi'
import { LATEST_COUNT } from '@/constants/messages'
import type { ChatType } from '@/enum'
import type { Message } from '@/types'
import { isMessage, toMessage } from '@/utils/receivedMessage'
import { MessageService } from '../services/MessageService'
import { useUserStore } from '../userStore'
import type { MessageLists } from './messageLists'

interface Options {
  messages: MessageLists
  /** Files what the server has; tells of each message whether it was there already. */
  receive(received: readonly Message[], chatId: string): boolean[]
  /** Whether somebody looks at what would otherwise be dropped. */
  keepsAll(chatId: string): boolean
}

/** What the server keeps of a conversation, and whether anything is missing between that and what is shown. */
export function createHistory({ messages, receive, keepsAll }: Options) {
  const users = useUserStore()
  /** By chat, the time up to which nothing is missing; behind it messages may have gone by. */
  const gaps = new Map<string, number>()
  const failed = shallowReactive(new Set<string>())

  /** Call it when the link is back: nobody promises that the server sends again what has gone by. */
  function noteGaps(): void {
    for (const chatId of Object.keys(toRaw(messages.chatMessage.value))) {
      const last = messages.listOf(chatId).findLast((message) => !MessageService.isUnsent(message))
      if (!gaps.has(chatId)) gaps.set(chatId, last?.timestamp ?? 0)
    }
  }

  /** Files an answer of the server. False while something may still be missing before it. */
  function addHistory(answer: readonly Message[], chatId: string): boolean {
    const history = answer
      .filter(isMessage)
      .map(toMessage)
      .toSorted((one, other) => (one.timestamp ?? 0) - (other.timestamp ?? 0))
    const start = history[0]?.timestamp ?? 0
    const [isStartKnown] = receive(history, chatId)
    const joinsOn = isStartKnown && start <= (gaps.get(chatId) ?? start)
    // An answer that is not full is all there is.
    const isGap = history.length >= LATEST_COUNT && !joinsOn
    if (isGap && keepsAll(chatId)) {
      if (!gaps.has(chatId)) gaps.set(chatId, start - 1)
    } else {
      // What is older would seem to join on.
      if (isGap) messages.dropBefore(chatId, start)
      gaps.delete(chatId)
    }
    messages.updateChatLastMessage(chatId)
    return !gaps.has(chatId)
  }

  async function loadLatestMessages(chatId: string, type: ChatType): Promise<void> {
    const userId = users.user?.id
    if (!userId) return
    failed.delete(chatId)
    try {
      let length = 0
      // What is missing has no length: an answer twice as long may reach back to what is known, if it gets any longer.
      for (let count = LATEST_COUNT; ; count *= 2) {
        const latest = (await MessageApi.list(chatId, userId, type, count)) ?? []
        // Meanwhile the sign-in may have ended.
        if (users.user?.id !== userId || addHistory(latest, chatId) || latest.length <= length) return
        length = latest.length
      }
    } catch (error) {
      if (users.user?.id === userId) failed.add(chatId)
      throw error
    }
  }

  return {
    noteGaps,
    addHistory,
    loadLatestMessages,
    hasGap: (chatId: string): boolean => gaps.has(chatId),
    /** The latest messages could not be loaded. */
    hasFailed: (chatId: string): boolean => failed.has(chatId),
    clear(): void {
      gaps.clear()
      failed.clear()
    },
  }
}
