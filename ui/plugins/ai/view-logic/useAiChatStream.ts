import { until } from '@vueuse/core'
import { storeToRefs } from 'pinia'
import { computed, type Ref, ref, watch } from 'vue'
import { isForInputMethod } from '@/utils/isForInputMethod'
import { useIsMounted } from '@/view-logic/platform/useIsMounted'
import { type Exchange, useExchangeStore } from '../store/exchangeStore'
import { type AiConfig, type AiMessage, AiRole } from '../types'
import type { useAiSessions } from './useAiSessions'
import { useQuestionDraft } from './useQuestionDraft'

interface Options {
  sessions: ReturnType<typeof useAiSessions>
  activeConfig: Readonly<Ref<AiConfig | undefined>>
  hasAiConfig: Readonly<Ref<boolean>>
}

/** Where the server has put a question that is being answered; below 0 when it has not. */
const placeOf = ({ question, earlier }: Exchange, messages: readonly AiMessage[]): number =>
  messages.findLastIndex(
    ({ id, role, content }) => role === AiRole.QUESTION && !earlier.has(id) && content.trim() === question.content,
  )

/** Asking, and following what is being answered. */
export function useAiChatStream({ sessions, activeConfig, hasAiConfig }: Options) {
  const { activeSessionId, messages, hasMessages, isLoadingMessages, messagesLoadError } = sessions
  const exchangeStore = useExchangeStore()
  const { exchange } = storeToRefs(exchangeStore)
  const isMounted = useIsMounted()
  const userInput = useQuestionDraft()
  const errorMessage = ref('')

  const isStreaming = computed(() => exchange.value !== undefined && exchange.value.state !== 'over')
  const canSend = computed(
    () => hasAiConfig.value && !exchange.value && !isLoadingMessages.value && userInput.value.trim() !== '',
  )

  /** What the server has told of the selected session, and after it what is being said there. */
  const shownMessages = computed<readonly AiMessage[]>(() => {
    const own = exchange.value
    const isElsewhere = own?.sessionId !== undefined && own.sessionId !== activeSessionId.value
    if (!own || isElsewhere) return messages.value
    if (isLoadingMessages.value && !hasMessages.value) return []
    const place = placeOf(own, messages.value)
    return [...(place < 0 ? messages.value : messages.value.slice(0, place)), own.question, own.answer]
  })

  async function sendMessage(): Promise<void> {
    if (!canSend.value) return
    const content = userInput.value.trim()
    userInput.value = ''
    errorMessage.value = ''
    await exchangeStore.ask({
      content,
      configId: activeConfig.value?.id,
      sessionId: activeSessionId.value,
      earlier: messages.value,
      async openSession() {
        const sessionId = await sessions.ensureActiveSession()
        void sessions.updateSessionTitleIfDefault(sessionId, content)
        return sessionId
      },
    })
  }

  /** The server's messages take the place of what was shown meanwhile. A question that it has not kept can be asked again. */
  function conclude(own: Exchange): void {
    // Whoever comes back to the page gets it then.
    if (!isMounted() || exchange.value !== own) return
    const { sessionId, question, failure } = own
    const isOpen = sessionId !== undefined && sessionId === activeSessionId.value
    const isLoaded = isOpen && !messagesLoadError.value
    const isLost = isLoaded ? placeOf(own, messages.value) < 0 : failure !== undefined
    if (isOpen && !isLoaded && !isLost) sessions.showMessages(sessionId, [...shownMessages.value])
    exchangeStore.forget()
    if (isLost && !userInput.value) userInput.value = question.content
  }

  async function reload(own: Exchange): Promise<void> {
    const { sessionId } = own
    const isOpen = sessionId !== undefined && sessionId === activeSessionId.value
    await Promise.all([sessions.loadSessions(), isOpen && sessions.selectSession(sessionId)])
    conclude(own)
  }

  watch(
    () => exchange.value?.state,
    (state) => state === 'over' && exchange.value && void reload(exchange.value),
  )
  watch(
    () => exchange.value?.failure,
    (failure) => {
      if (failure) errorMessage.value = failure
    },
    { immediate: true },
  )

  function handleKeydown(event: Event): void {
    if (!(event instanceof KeyboardEvent) || event.key !== 'Enter') return
    if (event.shiftKey || isForInputMethod(event)) return
    event.preventDefault()
    // Still held down, the key has answered a question that stood above the page.
    if (!event.repeat) void sendMessage()
  }

  return {
    userInput,
    errorMessage,
    shownMessages,
    isStreaming,
    isStopping: computed(() => exchange.value?.state === 'stopping'),
    streamingMessageId: computed(() => (isStreaming.value ? exchange.value?.answer.id : undefined)),
    streamingSessionId: computed(() => (isStreaming.value ? exchange.value?.sessionId : undefined)),
    canSend,
    sendMessage,
    handleAbortStream: exchangeStore.stop,
    handleKeydown,
    waitForStreamEnd: () => until(isStreaming).toBe(false),
    /** The session that was asked last, while there is something to tell of it. */
    openExchange: exchange,
    conclude,
  }
}
