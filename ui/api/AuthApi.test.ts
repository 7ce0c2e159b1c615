import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { AuthApi, onSessionReset, onSignedOut } from './AuthApi'
import { FetchRequest, onSessionRefused } from './FetchRequest'
import { hasPendingPasswordChange, setPendingPasswordChange, syncPendingPasswordChangeFromServer } from './session'

const server = vi.fn<typeof fetch>()
const emptyStores = vi.fn()
const openSignInPage = vi.fn(async () => {})
onSessionReset([
  () => {
    throw new Error('broken')
  },
  emptyStores,
])
onSignedOut(openSignInPage)
onSessionRefused(() => AuthApi.logout())

beforeEach(() => {
  localStorage.clear()
  sessionStorage.clear()
  AuthApi.clearToken()
  for (const mock of [server, emptyStores, openSignInPage]) mock.mockReset()
  vi.stubGlobal('fetch', server)
  for (const level of ['warn', 'error'] as const) vi.spyOn(console, level).mockImplementation(() => {})
})
afterEach(() => vi.useRealTimers())

test('a token that an older version shared between windows moves into this one', () => {
  localStorage.setItem('sa-token', 'old')
  expect(AuthApi.getToken()).toBe('old')
  expect([sessionStorage.getItem('sa-token'), localStorage.getItem('sa-token')]).toEqual(['old', null])
  AuthApi.setToken('')
  expect(AuthApi.getToken()).toBe('')
})

test('where nothing can be stored the page still keeps its token', () => {
  const write = vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => {
    throw new Error('full')
  })
  AuthApi.setToken('kept')
  expect(AuthApi.getToken()).toBe('kept')
  write.mockRestore()
})

test.each([
  [true, '"1"', true],
  [false, 'false', false],
  [true, 'null', true],
])('a pending password change (%s) is after the answer %s: %s', (before, answer, after) => {
  setPendingPasswordChange(before)
  syncPendingPasswordChangeFromServer(JSON.parse(answer))
  expect(hasPendingPasswordChange()).toBe(after)
})

describe('whether somebody is signed in', () => {
  test('is up to the result code alone, and a refusal ends nothing', async () => {
    server.mockResolvedValueOnce(new Response('{"code":200}', { status: 500 }))
    expect(await AuthApi.isLogin()).toBe(true)
    expect(new Headers(server.mock.calls[0]?.[1]?.headers).get('sa-token')).toBe('')
    AuthApi.setToken('t')
    server.mockResolvedValueOnce(new Response('{"code":401}'))
    expect(await AuthApi.isLogin()).toBe(false)
    server.mockResolvedValueOnce(new Response('<html>'))
    expect(await AuthApi.isLogin()).toBe(false)
    expect(AuthApi.getToken()).toBe('t')
  })

  test('is no when the body takes too long', async () => {
    vi.useFakeTimers()
    server.mockImplementationOnce(async (_address, init) => {
      const start = (controller: ReadableStreamDefaultController) =>
        init?.signal?.addEventListener('abort', () => controller.error(new Error('aborted')))
      return new Response(new ReadableStream({ start }))
    })
    const check = AuthApi.isLogin()
    await vi.advanceTimersByTimeAsync(5000)
    expect(await check).toBe(false)
  })
})

describe('a sign-out', () => {
  let answerLogout: (response: Response) => void
  beforeEach(() => {
    server.mockImplementation(() => new Promise((resolve) => (answerLogout = resolve)))
    AuthApi.setToken('first')
    for (const key of ['chat', 'user', 'config', 'ip', 'needChangePassword', 'locale']) localStorage.setItem(key, '1')
  })

  test('runs once, whatever fails on the way, and leaves what belongs to the installation', async () => {
    const done = Promise.all([AuthApi.logout(), AuthApi.logout()])
    answerLogout(new Response('{"code":401}'))
    await done
    expect(server).toHaveBeenCalledOnce()
    expect(emptyStores).toHaveBeenCalledOnce()
    expect(openSignInPage).toHaveBeenCalledOnce()
    expect(AuthApi.getToken()).toBe('')
    expect(Object.keys(localStorage).sort()).toEqual(['ip', 'locale', 'needChangePassword'])
  })

  test('that the server answers late leaves the next sign-in alone, which can itself be ended meanwhile', async () => {
    const late = AuthApi.logout()
    const answerLate = answerLogout
    AuthApi.resetSessionState()
    AuthApi.setToken('second')
    answerLate(new Response('{"code":200}'))
    await late
    expect(AuthApi.getToken()).toBe('second')
    expect(openSignInPage).not.toHaveBeenCalled()

    const next = AuthApi.logout()
    answerLogout(new Response('{"code":200}'))
    await next
    expect(AuthApi.getToken()).toBe('')
    expect(openSignInPage).toHaveBeenCalledOnce()
  })
})

test('a refused request signs out through the one sign-out', async () => {
  AuthApi.setToken('t')
  server.mockImplementation(async () => new Response('{"code":401}'))
  await Promise.allSettled([FetchRequest.get('/a', true), FetchRequest.get('/b', true), AuthApi.logout()])
  expect(server.mock.calls.filter(([address]) => String(address).endsWith('/logout'))).toHaveLength(1)
  expect(openSignInPage).toHaveBeenCalledOnce()
})
