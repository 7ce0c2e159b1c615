import { defineStore } from 'pinia'
import { shallowReactive, shallowRef } from 'vue'
import { signInSignal } from '@/api/session'
import { resolveAiErrorMessage } from '@/api/TiqApiError'
import { hasText, hookTranslate } from '@/locales'
import { readRecord } from '@/utils/readRecord'
import { streamAnswer } from '../api/streamAnswer'
import { type AiMessage, AiRole, type AiStreamEvent } from '../types'
import { appendInterruptedLabel } from '../utils/appendInterruptedLabel'
import type { Exchange } from '../utils/exchanges'

interface AskOptions {
  content: string
  configId?: string
  sessionId?: string
  earlier: readonly AiMessage[]
  openSession: () => Promise<string>
}

function begin({ content, sessionId, earlier }: AskOptions): Exchange {
  const now = new Date()
  const common = { sessionId: sessionId ?? '', createTime: now.toISOString() }
  const message = (name: string, role: AiMessage['role'], content: string): AiMessage =>
    shallowReactive({ ...common, id: `temp-${name}-${now.getTime()}`, role, content })
  return shallowReactive({
    sessionId,
    question: message('user', AiRole.QUESTION, content),
    answer: message('ai', AiRole.ANSWER, ''),
    earlier: new Set(earlier.map(({ id }) => id)),
    state: 'running',
  })
}

function applyEvent(exchange: Exchange, { type, data }: AiStreamEvent): void {
  const { answer } = exchange
  if (type === 'error') exchange.failure = data
  else if (type === 'content') answer.content += data
  else {
    exchange.isComplete = true
    // The last event repeats the whole answer. Only there it has its line breaks.
    const { content } = readRecord(data)
    if (typeof content !== 'string') console.warn('Unreadable end of an answer.')
    else if (content) answer.content = content
  }
}

/** Says in the answer itself if it is missing or incomplete. */
function finish(exchange: Exchange, isStopped: boolean): void {
  const { answer, failure, isComplete } = exchange
  exchange.hasText = answer.content.trim() !== ''
  if (!isComplete && (isStopped || (failure && exchange.hasText)))
    answer.content = appendInterruptedLabel(answer.content, hookTranslate('plugins.ai.chat.interruptedLabel'))
  else if (failure && !exchange.hasText)
    answer.content = hookTranslate('plugins.ai.chat.requestFailed', { error: failure })
  exchange.state = 'over'
}

/** Questions and answers outlive the page: an answer grows on while the user is elsewhere in the client. */
export const useExchangeStore = defineStore('ai_exchange_store', () => {
  const exchange = shallowRef<Exchange>()
  /** Earlier exchanges whose answers the server may not have. */
  const unsaved = shallowRef<readonly Exchange[]>([])
  let stopping = new AbortController()

  /** Resolves when the request has ended, whether it succeeded or not. */
  async function ask(options: AskOptions): Promise<void> {
    const current = begin(options)
    exchange.value = current
    stopping = new AbortController()
    const stop = stopping.signal
    const end = AbortSignal.any([stop, signInSignal()])
    try {
      current.sessionId = await options.openSession()
      end.throwIfAborted()
      const { content, configId } = options
      for await (const event of streamAnswer({ sessionId: current.sessionId, content, configId }, end))
        applyEvent(current, event)
    } catch (error) {
      if (!stop.aborted) {
        console.error('Question not answered:', error)
        current.failure = resolveAiErrorMessage(error, hookTranslate, hasText, 'network.errors.requestFailed')
      }
    }
    finish(current, stop.aborted)
  }

  function stop(): void {
    if (exchange.value?.state !== 'running') return
    exchange.value.state = 'stopping'
    stopping.abort()
  }

  /** Makes room for the next question. */
  function close({ keepAnswer }: { keepAnswer: boolean }): void {
    if (exchange.value && keepAnswer) unsaved.value = [...unsaved.value, exchange.value]
    exchange.value = undefined
  }

  function reset(): void {
    stop()
    exchange.value = undefined
    unsaved.value = []
  }

  return { exchange, unsaved, ask, stop, close, reset }
})
