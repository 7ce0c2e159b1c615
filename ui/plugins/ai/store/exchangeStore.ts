import { defineStore } from 'pinia'
import { shallowReactive, shallowRef } from 'vue'
import { signInSignal } from '@/api/session'
import { resolveAiErrorMessage } from '@/api/TiqApiError'
import { hasText, hookTranslate } from '@/locales'
import { readRecord } from '@/utils/readRecord'
import { streamAnswer } from '../api/streamAnswer'
import { type AiMessage, AiRole, type AiStreamEvent } from '../types'
import { appendInterruptedLabel } from '../utils/appendInterruptedLabel'

/** A question and the answer that grows, until the server's own messages take their place. */
export interface Exchange {
  /** A first question has none before it has been created. */
  sessionId?: string
  question: AiMessage
  answer: AiMessage
  /** The ids of all messages before the question. */
  earlier: ReadonlySet<string>
  state: 'running' | 'stopping' | 'over'
  /** Why there is no answer, or only a part of it. */
  failure?: string
}

interface Asking {
  content: string
  configId?: string
  sessionId?: string
  earlier: readonly AiMessage[]
  openSession: () => Promise<string>
}

function begin({ content, sessionId, earlier }: Asking): Exchange {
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

function fail(exchange: Exchange, reason: string): void {
  exchange.failure = reason
  exchange.answer.content = hookTranslate('plugins.ai.chat.requestFailed', { error: reason })
}

function take(exchange: Exchange, { type, data }: AiStreamEvent): void {
  const { answer } = exchange
  if (type === 'error') fail(exchange, data)
  else if (type === 'content') answer.content += data
  else {
    // The whole answer, with the line breaks that its pieces had no room for.
    const { content } = readRecord(data)
    if (typeof content !== 'string') console.warn('The end of an answer cannot be read.')
    else if (content) answer.content = content
  }
}

/** What is being asked. It belongs to no page: the answer grows on while its reader looks elsewhere. */
export const useExchangeStore = defineStore('ai_exchange_store', () => {
  const exchange = shallowRef<Exchange>()
  let stopping = new AbortController()

  /** Completes when the request has ended, however it did. */
  async function ask(asking: Asking): Promise<void> {
    const own = begin(asking)
    exchange.value = own
    stopping = new AbortController()
    const stop = stopping.signal
    const end = AbortSignal.any([stop, signInSignal()])
    try {
      own.sessionId = await asking.openSession()
      end.throwIfAborted()
      const { content, configId } = asking
      for await (const event of streamAnswer({ sessionId: own.sessionId, content, configId }, end)) take(own, event)
    } catch (error) {
      if (stop.aborted) {
        const label = hookTranslate('plugins.ai.chat.interruptedLabel')
        own.answer.content = appendInterruptedLabel(own.answer.content, label)
      } else {
        console.error('Question not answered:', error)
        fail(own, resolveAiErrorMessage(error, hookTranslate, hasText, 'network.errors.requestFailed'))
      }
    }
    own.state = 'over'
  }

  function stop(): void {
    if (exchange.value?.state !== 'running') return
    exchange.value.state = 'stopping'
    stopping.abort()
  }

  function forget(): void {
    stop()
    exchange.value = undefined
  }

  return { exchange, ask, stop, forget }
})
