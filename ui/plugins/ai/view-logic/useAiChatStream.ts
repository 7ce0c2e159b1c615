import { until } from '@vueuse/core'
import { storeToRefs } from 'pinia'
import { computed, type Ref, ref, watch } from 'vue'
import { createLatestGuard } from '@/utils/async'
import { useExchangeStore } from '../store/exchangeStore'
import type { AiConfig, AiMessage } from '../types'
import { type Exchange, insertMissingAnswer, isQuestionOf } from '../utils/exchanges'
import type { useAiSessions } from './useAiSessions'
import { useQuestionDraft } from './useQuestionDraft'

interface Options {
  sessions: ReturnType<typeof useAiSessions>
  activeConfig: Readonly<Ref<AiConfig | undefined>>
  hasAiConfig: Readonly<Ref<boolean>>
  isStarting: Readonly<Ref<boolean>>
  /** Changes that a question waits for. If one resolves to false, the question isn't sent. */
  choices: ReadonlySet<Promise<boolean>>
}

/** Sends questions and shows the running answer. */
export function useAiChatStream({ sessions, activeConfig, hasAiConfig, isStarting, choices }: Options) {
  const { activeSessionId, messages, hasMessages, isLoadingMessages, messagesLoadError } = sessions
  const exchangeStore = useExchangeStore()
  const { exchange, unsaved } = storeToRefs(exchangeStore)
  const isMounted = createLatestGuard().start()
  const userInput = useQuestionDraft()
  const errorMessage = ref('')

  const isStreaming = computed(() => exchange.value !== undefined && exchange.value.state !== 'over')
  const canSend = computed(
    () =>
      hasAiConfig.value &&
      !isStarting.value &&
      !exchange.value &&
      !isLoadingMessages.value &&
      userInput.value.trim() !== '',
  )

  /** The server's messages of the selected session, with the answers that it doesn't have and the running exchange. */
  const shownMessages = computed<readonly AiMessage[]>(() => {
    const isHere = ({ sessionId }: Exchange): boolean => sessionId === activeSessionId.value
    const known = hasMessages.value ? unsaved.value.filter(isHere).reduce(insertMissingAnswer, messages.value) : []
    const current = exchange.value
    if (!current || (current.sessionId !== undefined && !isHere(current))) return known
    if (isLoadingMessages.value && !hasMessages.value) return []
    const place = known.findLastIndex(isQuestionOf(current))
    return [...(place < 0 ? known : known.slice(0, place)), current.question, current.answer]
  })

  async function sendMessage(): Promise<void> {
    if (choices.size && (await Promise.all(choices)).includes(false)) return
    if (!canSend.value) return
    const content = userInput.value.trim()
    userInput.value = ''
    errorMessage.value = ''
    await exchangeStore.ask({
      content,
      configId: activeConfig.value?.id,
      sessionId: activeSessionId.value,
      earlier: shownMessages.value,
      async openSession() {
        const sessionId = await sessions.ensureActiveSession()
        void sessions.updateSessionTitleIfDefault(sessionId, content)
        return sessionId
      },
    })
  }

  /**
   * Ends an exchange after its session was reloaded. A question that the server doesn't have returns to the input, or
   * stays in the list if the user has begun the next one.
   */
  function conclude(current: Exchange): void {
    // Without a page, the exchange waits for the next one.
    if (!isMounted() || exchange.value !== current) return
    const { sessionId, question, failure, hasText } = current
    const isLoaded = sessionId !== undefined && sessionId === activeSessionId.value && !messagesLoadError.value
    const isLost = isLoaded ? !messages.value.some(isQuestionOf(current)) : failure !== undefined
    const isMissing = !isLoaded || insertMissingAnswer(messages.value, current) !== messages.value
    const returnsToInput = isLost && !userInput.value
    exchangeStore.close({ keepAnswer: isMissing && (hasText || (isLost ? !returnsToInput : !failure)) })
    if (returnsToInput) userInput.value = question.content
  }

  async function reload(current: Exchange): Promise<void> {
    const { sessionId } = current
    const isOpen = sessionId !== undefined && sessionId === activeSessionId.value
    await Promise.all([sessions.loadSessions(), isOpen && sessions.selectSession(sessionId)])
    conclude(current)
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
    if (!(event instanceof KeyboardEvent) || event.key !== 'Enter' || event.shiftKey) return
    event.preventDefault()
    // A question that has failed returns to the input: a held Enter would ask it again and again.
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
    /** The last question and answer, until `conclude`. */
    lastExchange: exchange,
    conclude,
  }
}
