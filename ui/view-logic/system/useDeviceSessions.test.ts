import { mount } from '@vue/test-utils'
import { afterEach, expect, test, vi } from 'vitest'
import { h, KeepAlive } from 'vue'
import { listMySessions } from '@/api/SessionApi'
import { i18n, updateI18nLocale } from '@/locales'
import type { DeviceSession } from '@/types'
import { useDeviceSessions } from './useDeviceSessions'

vi.mock('@/api/SessionApi')
afterEach(() => vi.useRealTimers())

const MINUTE = 60_000
const now = Date.UTC(2026, 6, 1)
const session = (deviceId: string, more: object = {}): DeviceSession => ({
  deviceId,
  clientName: '',
  channel: 'pc',
  loginType: 'password',
  lastActiveAt: now,
  ...more,
})

async function devices(list: DeviceSession[]) {
  vi.useFakeTimers({ now })
  updateI18nLocale('en-US')
  vi.mocked(listMySessions).mockResolvedValue(list)
  let logic: ReturnType<typeof useDeviceSessions> | undefined
  const Page = {
    setup() {
      logic = useDeviceSessions()
      return () => null
    },
  }
  mount(() => h(KeepAlive, () => h(Page)), { global: { plugins: [i18n] } })
  await vi.advanceTimersByTimeAsync(0)
  if (!logic) throw new Error('The page has no logic.')
  return logic
}

test('sorts other devices by activity, in seconds and milliseconds', async () => {
  const { currentSession, otherSessions, deviceStats } = await devices([
    session('never', { lastActiveAt: 0 }),
    session('seconds', { lastActiveAt: now / 1000 - 60, channel: 'app' }),
    session('here', { current: true }),
    session('milliseconds', { lastActiveAt: now - 30_000 }),
  ])
  expect(currentSession.value?.deviceId).toBe('here')
  expect(otherSessions.value.map(({ deviceId }) => deviceId)).toEqual(['milliseconds', 'seconds', 'never'])
  expect(deviceStats.value).toEqual({ total: 4, pc: 3, mobile: 1 })
})

test.each([
  [{ lastActiveAt: 0 }, 'Password'],
  [
    { lastActiveAt: now - 59_000, loginType: 'qrcode', clientIp: '10.0.0.7' },
    'QR code · 10.0.0.7 · Last active Just now',
  ],
  [{ lastActiveAt: (now - 61 * MINUTE) / 1000 }, 'Password · Last active 1 hour(s) ago'],
  [{ lastActiveAt: now - 25 * 60 * MINUTE }, 'Password · Last active 1 day(s) ago'],
])('%j reads as "%s"', async (more, text) => {
  const { buildSessionMeta } = await devices([])
  expect(buildSessionMeta(session('x', more))).toBe(text)
})
