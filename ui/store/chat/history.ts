import { shallowReactive, toRaw } from 'vue'
import { MessageApi } from '@/api/MessageApi'
import { signInSignal } from '@/api/session'
import { LATEST_COUNT } from '@/constants/messages'
import type { ChatType } from '@/enum'
import type { Message } from '@/types'
import { isMessage, toMessage } from '@/utils/receivedMessage'
import { MessageService } from '../services/MessageService'
import { useUserStore } from '../userStore'
import type { MessageLists } from './messageLists'

interface Options {
  messages: MessageLists
  /** Stores messages from the server. Returns for each whether it was known. */
  receive(received: readonly Message[], chatId: string): boolean[]
  /** Returns true while the user reads older messages of the chat, which must not be dropped. */
  keepsAll(chatId: string): boolean
}

/** Loads the history of chats and tracks whether messages are missing in between. */
export function createHistory({ messages, receive, keepsAll }: Options) {
  const users = useUserStore()
  /** By chat: the time of the last message before a possible gap. */
  const gaps = new Map<string, number>()
  /** Chats whose latest messages are all loaded, and those where loading them has failed. */
  const loaded = new Set<string>()
  const failed = shallowReactive(new Set<string>())

  /** Call it after a reconnect: the server may not send the missed messages again. */
  function noteGaps(): void {
    for (const chatId of Object.keys(toRaw(messages.chatMessage.value))) {
      const last = messages.listOf(chatId).findLast((message) => !MessageService.isUnsent(message))
      if (!gaps.has(chatId)) gaps.set(chatId, last?.timestamp ?? 0)
    }
  }

  /** Stores a response with the latest messages. Returns false if older messages may still be missing. */
  function addHistory(answer: readonly Message[], chatId: string): boolean {
    const history = answer
      .filter(isMessage)
      .map(toMessage)
      .toSorted((one, other) => (one.timestamp ?? 0) - (other.timestamp ?? 0))
    const start = history[0]?.timestamp ?? 0
    const [isStartKnown] = receive(history, chatId)
    const joinsOn = isStartKnown && start <= (gaps.get(chatId) ?? start)
    // A response with fewer messages than the limit is complete.
    const isGap = history.length >= LATEST_COUNT && !joinsOn
    if (isGap && keepsAll(chatId)) {
      if (!gaps.has(chatId)) gaps.set(chatId, start - 1)
    } else {
      // Drop older messages: they would look adjacent.
      if (isGap) messages.dropBefore(chatId, start)
      gaps.delete(chatId)
    }
    messages.updateChatLastMessage(chatId)
    return !gaps.has(chatId)
  }

  async function loadLatestMessages(chatId: string, type: ChatType): Promise<void> {
    const userId = users.user?.id
    if (!userId) return
    const signIn = signInSignal()
    loaded.delete(chatId)
    failed.delete(chatId)
    try {
      let length = 0
      // Double the count until the response reaches the known messages or stops growing.
      for (let count = LATEST_COUNT; ; count *= 2) {
        const latest = (await MessageApi.list(chatId, userId, type, count)) ?? []
        if (addHistory(latest, chatId) || latest.length <= length) break
        length = latest.length
      }
      loaded.add(chatId)
    } catch (error) {
      if (signIn.aborted) return
      failed.add(chatId)
      throw error
    }
  }

  return {
    noteGaps,
    addHistory,
    loadLatestMessages,
    hasGap: (chatId: string): boolean => gaps.has(chatId),
    isLoaded: (chatId: string): boolean => loaded.has(chatId),
    /** Returns true if the latest messages could not be loaded. */
    hasFailed: (chatId: string): boolean => failed.has(chatId),
    clear(): void {
      gaps.clear()
      loaded.clear()
      failed.clear()
    },
  }
}
