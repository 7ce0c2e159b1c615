import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { AuthApi, setSignOutSteps } from './AuthApi'
import { FetchRequest, onSessionRefused } from './FetchRequest'
import { hasPendingPasswordChange, setPendingPasswordChange, syncPendingPasswordChangeFromServer } from './session'

const server = vi.fn<typeof fetch>()
const emptyStores = vi.fn()
const openSignInPage = vi.fn(async (_reason: string) => {})
const endWork = vi.fn(async () => {})
const closeConnection = vi.fn()
setSignOutSteps({
  endWork,
  closeConnection,
  resets: [
    () => {
      throw new Error('broken')
    },
    emptyStores,
  ],
  openSignInPage,
})
onSessionRefused((reason) => AuthApi.leaveRefused(reason))

beforeEach(() => {
  localStorage.clear()
  sessionStorage.clear()
  AuthApi.clearToken()
  for (const mock of [server, emptyStores, openSignInPage, endWork, closeConnection]) mock.mockReset()
  vi.stubGlobal('fetch', server)
  for (const level of ['warn', 'error'] as const) vi.spyOn(console, level).mockImplementation(() => {})
})
afterEach(() => vi.useRealTimers())

test('a token shared by an older version is moved into this window', () => {
  localStorage.setItem('sa-token', 'old')
  expect(AuthApi.getToken()).toBe('old')
  expect([sessionStorage.getItem('sa-token'), localStorage.getItem('sa-token')]).toEqual(['old', null])
  AuthApi.setToken('')
  expect(AuthApi.getToken()).toBe('')
})

test('the token is kept in memory if storage fails', () => {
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
    for (const text of ['<html>', 'null']) {
      server.mockResolvedValueOnce(new Response(text))
      await expect(AuthApi.isLogin()).rejects.toThrow()
    }
    expect(AuthApi.getToken()).toBe('t')
  })

  test('stays open when the body takes too long', async () => {
    vi.useFakeTimers()
    server.mockImplementationOnce(async (_address, init) => {
      const start = (controller: ReadableStreamDefaultController) =>
        init?.signal?.addEventListener('abort', () => controller.error(new Error('aborted')))
      return new Response(new ReadableStream({ start }))
    })
    const check = expect(AuthApi.isLogin()).rejects.toThrow('aborted')
    await vi.advanceTimersByTimeAsync(5000)
    await check
  })
})

describe('a sign-out', () => {
  const answers: ((response: Response) => void)[] = []
  const answer = async (code: number) => {
    await vi.waitFor(() => expect(answers).not.toHaveLength(0))
    answers.shift()?.(new Response(`{"code":${code}}`))
  }
  beforeEach(() => {
    answers.length = 0
    server.mockImplementation(
      (_address, init) =>
        new Promise((resolve, reject) => {
          answers.push(resolve)
          init?.signal?.throwIfAborted()
          init?.signal?.addEventListener('abort', () => reject(new Error('cut off')))
        }),
    )
    AuthApi.setToken('first')
    for (const key of ['chat', 'user', 'config', 'ip', 'needChangePassword', 'locale']) localStorage.setItem(key, '1')
  })

  test('runs once, in order, whatever fails on the way, and leaves what belongs to the installation', async () => {
    const done = Promise.all([AuthApi.logout(), AuthApi.logout()])
    expect(AuthApi.isLeaving()).toBe(true)
    await answer(401)
    await done
    const stations = [endWork, closeConnection, server, emptyStores, openSignInPage]
    expect(stations.map(({ mock }) => mock.calls.length)).toEqual([1, 2, 1, 1, 1])
    const order = stations.map(({ mock }) => mock.invocationCallOrder[0] ?? 0)
    expect(order).toEqual(order.toSorted((one, other) => one - other))
    expect([AuthApi.getToken(), AuthApi.isLeaving()]).toEqual(['', false])
    expect(Object.keys(localStorage).sort()).toEqual(['ip', 'locale', 'needChangePassword'])
  })

  test('that the server answers late leaves the next sign-in alone, which can itself be ended meanwhile', async () => {
    const late = AuthApi.logout()
    await vi.waitFor(() => expect(server).toHaveBeenCalledOnce())
    AuthApi.resetSessionState()
    AuthApi.setToken('second')
    await answer(200)
    await late
    expect(AuthApi.getToken()).toBe('second')
    expect(openSignInPage).not.toHaveBeenCalled()

    const next = AuthApi.logout()
    await answer(200)
    await next
    expect(AuthApi.getToken()).toBe('')
    expect(openSignInPage).toHaveBeenCalledExactlyOnceWith('')
  })

  test('ends the requests with its token, and refuses new ones until the next sign-in', async () => {
    const arrived = FetchRequest.get('/arrived', true)
    await answer(200)
    const requests = [arrived, FetchRequest.get('/pending', true)]
    const other = FetchRequest.get('/captchaImage')
    AuthApi.resetSessionState()
    requests.push(FetchRequest.get('/late', true))
    for (const request of requests) await expect(request).rejects.toMatchObject({ name: 'AbortError' })

    AuthApi.setToken('second')
    const next = FetchRequest.get('/next', true)
    for (const _ of server.mock.calls) answers.shift()?.(Response.json({ code: 200 }))
    await Promise.all([other, next])
  })

  test('that the server asks for waits for no answer, and what the account still sends may be refused', async () => {
    endWork.mockImplementation(async () => {
      await expect(FetchRequest.get('/draft', true)).rejects.toMatchObject({ code: 401 })
    })
    const refused = expect(FetchRequest.get('/a', true)).rejects.toMatchObject({ code: 401 })
    await answer(401)
    await answer(401)
    await refused
    expect(server.mock.lastCall?.[0]).toMatch(/\/logout$/)
    expect(openSignInPage).toHaveBeenCalledExactlyOnceWith('登录状态已失效，请重新登录')
  })
})
