import { FetchRequest } from '@/api/FetchRequest'
import { fetchWithoutCache } from '@/api/fetchWithoutCache'
import { resolveToken } from '@/api/session'
import { createTraceId, parseStreamResponseError } from '@/api/TiqApiError'
import { hookTranslate } from '@/locales'
import type { AiStreamEvent } from '../types'
import { parseAiSseChunk } from '../utils/parseAiSseChunk'
import { AiApi } from './AiApi'

interface Question {
  sessionId: string
  content: string
  configId?: string
}

/**
 * Sends a question to the model and yields the events of the answer as they arrive. Has no timeout, because models may
 * think for minutes: abort it with the signal.
 */
export async function* streamAnswer(question: Question, signal: AbortSignal): AsyncGenerator<AiStreamEvent> {
  const response = await fetchWithoutCache(`${FetchRequest.getHost()}${AiApi.url}/chat/stream`, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json', 'sa-token': resolveToken(), 'X-Trace-Id': createTraceId() },
    body: JSON.stringify(question),
    signal,
  })
  const error = await parseStreamResponseError(response)
  if (error) throw error
  if (!response.body) throw new Error(hookTranslate('network.errors.requestFailed'))
  const reader = response.body.pipeThrough(new TextDecoderStream()).getReader()
  let unfinished = ''
  for (;;) {
    const { done, value } = await reader.read()
    if (done) return
    const blocks = (unfinished + value).split('\n\n')
    unfinished = blocks.pop() ?? ''
    for (const block of blocks) yield* parseAiSseChunk(block)
  }
}
