import { beforeEach, describe, expect, test } from 'vitest'
import { updateI18nLocale } from '@/locales'
import type { ApiErrorData } from '@/types'
import {
  getErrorMessage,
  isErrorCode,
  isGroupAccessDeniedError,
  parseStreamResponseError,
  resolveAiErrorMessage,
  resolveApiErrorMessage,
  TiqApiError,
} from './TiqApiError'

beforeEach(() => updateI18nLocale('en-US'))

const failed = (msg: string, data?: ApiErrorData) => new TiqApiError(msg, 500, data)

test('error codes match in their full and short form', () => {
  const data = { fullErrorCode: ' GROUP_NOT_FOUND ', errorCode: 'OTHER', legacyErrorCode: 'OLD' }
  expect(['GROUP_NOT_FOUND', 'OTHER', 'OLD'].map((code) => isErrorCode(data, code))).toEqual([true, true, false])
  expect(failed('', data).stableErrorCode).toBe('GROUP_NOT_FOUND')
  expect(isGroupAccessDeniedError({ code: 500, data })).toBe(true)
  expect(isGroupAccessDeniedError({ code: 200, data })).toBe(false)
})

test.each<[unknown, string]>([
  [failed('Broken', { errorCode: 'INTERNAL_ERROR', traceId: 'ab' }), 'Broken (ab)'],
  [failed('Broken', { errorCode: 'INTERNAL_ERROR' }), 'Broken'],
  [failed('Busy', { errorCode: 'CONFLICT', traceId: 'ab' }), 'Busy'],
  [failed('', { fullErrorCode: '', errorCode: 'GROUP_NOT_FOUND' }), 'The group chat does not exist.'],
  [{ code: 404, data: { errorCode: 'GROUP_NOT_FOUND' } }, 'The group chat does not exist.'],
  [failed('', { errorCode: 'constructor' }), '[fallback]'],
  [{ code: 200, msg: 'fine' }, '[fallback]'],
  [new Error('No line'), 'No line'],
  [new TypeError("Cannot read properties of null (reading 'img')"), '[fallback]'],
  [undefined, '[fallback]'],
])('%j is shown as "%s"', (error, text) => {
  const t = (key: string) =>
    key === 'fallback' ? '[fallback]' : getErrorMessage(failed('', { errorCode: key.slice(11) }))
  const te = (key: string) => key === 'errors.api.GROUP_NOT_FOUND'
  expect(resolveApiErrorMessage(error, t, te, 'fallback')).toBe(text)
})

test('errors of the assistant have their own texts', () => {
  const te = (key: string) => key === 'errors.ai.TIMEOUT_ERROR'
  const message = (error: unknown) => resolveAiErrorMessage(error, (key) => key, te)
  expect(message(failed('', { aiErrorCode: ' TIMEOUT_ERROR ' }))).toBe('errors.ai.TIMEOUT_ERROR')
  expect(message(failed('', { aiErrorCode: 'NEW' }))).toBe('errors.api.default')
  expect(message(failed('Busy', { errorCode: 'INTERNAL_ERROR', traceId: 'ab' }))).toBe('Busy')
})

test.each<[unknown, string]>([
  [' text ', 'text'],
  [{ msg: ' text ' }, 'text'],
  [{ message: 5, msg: 'text' }, 'text'],
  [7, ''],
  [null, ''],
  [['text'], ''],
  [new SyntaxError('Unexpected token <'), ''],
  [new DOMException('signal is aborted without reason', 'AbortError'), ''],
])('%j says "%s"', (value, text) => {
  expect(getErrorMessage(value)).toBe(text)
})

describe('an endpoint that should stream', () => {
  const json = { 'content-type': 'application/json;charset=utf-8' }
  test.each<[string, Response, object | undefined]>([
    ['streams', new Response('event', { headers: { 'content-type': 'text/event-stream' } }), undefined],
    ['failed when it answers with JSON', new Response('{"code":200}', { headers: json }), { code: 200, msg: '' }],
    ['failed with a code', new Response('{"code":5,"msg":" No "}', { headers: json }), { code: 5, msg: 'No' }],
    ['failed without words', new Response('<html>', { status: 502 }), { code: 502, msg: 'HTTP 502' }],
  ])('%s', async (_what, response, error) => {
    const found = await parseStreamResponseError(response)
    if (error) expect(found).toMatchObject(error)
    else expect(found).toBeUndefined()
  })
})
