import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { type EffectScope, effectScope } from 'vue'
import { generateQrCode, queryQrCodeStatus } from '@/api/LoginApi'
import { TiqApiError } from '@/api/TiqApiError'
import { messageError, messageInfo, messageWarning } from '@/constants/toasts'
import { updateI18nLocale } from '@/locales'
import type { QrCodeStatusResult } from '@/types'
import { useLoginQrCode } from './useLoginQrCode'

vi.mock('@/api/LoginApi')
vi.mock('@/constants/toasts')

const onConfirmed = vi.fn<(signIn: object) => Promise<void>>()
let scope: EffectScope
let page: ReturnType<typeof useLoginQrCode>

/** The pending status requests, which the test answers. */
let replies: { resolve: (answer: QrCodeStatusResult) => void; reject: () => void }[]

const pollOnce = () => vi.advanceTimersByTimeAsync(2000)
const answer = async (reply: number, result: QrCodeStatusResult) => {
  replies[reply]?.resolve(result)
  await vi.advanceTimersByTimeAsync(0)
}
const poll = async (result: QrCodeStatusResult) => {
  await pollOnce()
  await answer(replies.length - 1, result)
}
const fail = async () => {
  await pollOnce()
  replies.at(-1)?.reject()
  await vi.advanceTimersByTimeAsync(0)
}

beforeEach(async () => {
  vi.useFakeTimers()
  vi.resetAllMocks()
  updateI18nLocale('en-US')
  replies = []
  let codes = 0
  vi.mocked(generateQrCode).mockImplementation(async () => {
    codes += 1
    return { qrcodeId: `code ${codes}`, qrImage: `${codes}` }
  })
  vi.mocked(queryQrCodeStatus).mockImplementation(
    () => new Promise((resolve, reject) => replies.push({ resolve, reject: () => reject(new Error('offline')) })),
  )
  scope = effectScope()
  scope.run(() => {
    page = useLoginQrCode({ onConfirmed })
  })
  await page.refreshQrcode()
})
afterEach(() => {
  scope.stop()
  vi.useRealTimers()
})

test('signs in once after the phone scans and confirms the code', async () => {
  expect([page.qrcodeStatus.value, page.remainingSeconds.value]).toEqual(['WAITING', 300])
  await poll({ status: 'SCANNED', user: { name: 'Emma' } })
  await poll({ status: 'SCANNED' })
  expect(page.scannedUser.value?.name).toBe('Emma')

  await pollOnce()
  await pollOnce()
  await answer(3, { status: 'CONFIRMED', token: 'token', needChangePassword: true })
  await answer(2, { status: 'CONFIRMED', token: 'token' })
  await vi.advanceTimersByTimeAsync(400_000)
  expect(onConfirmed.mock.calls).toEqual([[{ token: 'token', needChangePassword: true }]])
  expect(page.qrcodeStatus.value).toBe('CONFIRMED')
  expect(messageWarning).not.toHaveBeenCalled()
})

test.each([
  ['the user went back to the account form', () => [page.stopPolling(), page.stopCountdown()]],
  ['the user got a new code', () => page.refreshQrcode()],
  ['the user left the page', () => scope.stop()],
])('ignores a response once %s', async (_name, leave) => {
  await pollOnce()
  await leave()
  await answer(0, { status: 'CONFIRMED', token: 'token' })
  expect(onConfirmed).not.toHaveBeenCalled()
  expect(page.qrcodeStatus.value).toBe('WAITING')
})

test('ignores a code that arrives after a switch to the account form', async () => {
  const coming = page.refreshQrcode()
  page.stopPolling()
  await coming
  await pollOnce()
  expect(page.qrcodeUrl.value).toBe('')
  expect(queryQrCodeStatus).not.toHaveBeenCalled()
})

test('warns once after three failed polls in a row, and keeps polling', async () => {
  for (let question = 1; question <= 5; question += 1) await fail()
  expect(messageWarning).toHaveBeenCalledTimes(1)
  await poll({ status: 'WAITING' })
  for (let question = 1; question <= 3; question += 1) await fail()
  expect(messageWarning).toHaveBeenCalledTimes(2)
})

test('a code that the server no longer knows counts as expired, not as a network error', async () => {
  vi.mocked(queryQrCodeStatus).mockRejectedValue(new TiqApiError('', 400, { errorCode: 'QRCODE_EXPIRED' }))
  for (let question = 1; question <= 3; question += 1) await pollOnce()
  expect(page.qrcodeStatus.value).toBe('EXPIRED')
  expect(messageWarning).not.toHaveBeenCalled()
})

test('a code expires by the clock, even if timers are late', async () => {
  vi.setSystemTime(Date.now() + 300_000)
  await vi.advanceTimersByTimeAsync(1000)
  expect([page.qrcodeStatus.value, page.remainingSeconds.value]).toEqual(['EXPIRED', 0])
  expect(messageWarning).toHaveBeenCalledWith('QR code expired, please refresh')
  await pollOnce()
  expect(queryQrCodeStatus).not.toHaveBeenCalled()
})

test('a cancelled sign-in loads a new code at once', async () => {
  await poll({ status: 'SCANNED', user: { name: 'Emma' } })
  await poll({ status: 'CANCELLED' })
  expect(messageInfo).toHaveBeenCalledWith('Login cancelled')
  expect([page.qrcodeUrl.value, page.qrcodeStatus.value, page.scannedUser.value]).toEqual([
    'data:image/png;base64,2',
    'WAITING',
    undefined,
  ])
})

test('a sign-in that fails after the user left the page is not reported there', async () => {
  let fail = (_error: Error): void => {}
  onConfirmed.mockReturnValue(
    new Promise((_, reject) => {
      fail = reject
    }),
  )
  await poll({ status: 'CONFIRMED', token: 'token' })
  scope.stop()
  fail(new Error('late'))
  await vi.advanceTimersByTimeAsync(0)
  expect(messageError).not.toHaveBeenCalled()
  expect(generateQrCode).toHaveBeenCalledOnce()
})

test.each([
  [{ msg: ' The code has EXPIRED. ' }, 'This QR code has expired. Refresh it on your computer and try again.'],
  [{ msg: '状态无效' }, 'This QR code is no longer valid. Refresh it on your computer and try again.'],
  [{ msg: ' ', message: 'Out of order' }, 'Out of order'],
  [{}, 'Sign-in failed. Refresh the QR code and try again.'],
])('a confirmed sign-in that fails with %j is explained, and a new code shown', async (error, text) => {
  onConfirmed.mockRejectedValue(error)
  await poll({ status: 'CONFIRMED', token: 'token' })
  expect(messageError).toHaveBeenCalledWith(text)
  expect(page.qrcodeUrl.value).toBe('data:image/png;base64,2')
})
