import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { nextTick } from 'vue'
import { ChatEffectService } from '@/store/services/ChatEffectService'
import { useUserStore } from '@/store/userStore'
import { useWsStore } from '@/store/wsStore'
import { MailApi } from '../api/MailApi'
import { init } from '../index'
import { useMailStore } from '../store/mailStore'
import { IMailListener } from './newMailListener'

beforeEach(() => {
  vi.useFakeTimers()
  useUserStore().setUser({ id: 'me', name: 'Me' })
})
afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
})

test('new mail notifies at most every three seconds and marks the lists as outdated', async () => {
  const count = vi.spyOn(MailApi, 'getUnreadCount').mockResolvedValue(1)
  const notify = vi.spyOn(ChatEffectService, 'notify').mockReturnValue()
  const { listener } = new IMailListener()
  const store = useMailStore()
  const arrive = async (fromId: string, page: string) => {
    location.hash = page
    await listener({ code: 'mail', message: { chatId: 'me', fromId, timestamp: 1 } })
    return [notify.mock.calls.length, count.mock.calls.length, store.newMailBannerVisible]
  }
  expect(await arrive('me', '#/index/tiqmail/inbox')).toEqual([0, 1, false])
  expect(await arrive('ann', '#/index/chat')).toEqual([1, 2, false])
  vi.advanceTimersByTime(3000)
  expect(await arrive('ann', '#/index/tiqmail/detail?id=1')).toEqual([1, 3, true])
  vi.advanceTimersByTime(1)
  expect(await arrive('ann', '#/index/chat')).toEqual([2, 4, true])
  await listener({ code: 'mail' })
  expect(count).toHaveBeenCalledTimes(4)
  // One request when the burst begins, and one after it.
  await Promise.all(Array.from({ length: 50 }, () => arrive('ann', '#/index/chat')))
  expect(count).toHaveBeenCalledTimes(6)
})

test('mail that arrived while the connection was broken marks the open list as outdated', async () => {
  const count = vi.spyOn(MailApi, 'getUnreadCount')
  const store = useMailStore()
  store.resetState()
  location.hash = '#/index/tiqmail/inbox'
  init()
  const connection = useWsStore()
  async function connect(unread: number): Promise<boolean> {
    count.mockResolvedValue(unread)
    connection.connected = false
    await nextTick()
    Object.assign(connection, { connected: true, hasEverConnected: true })
    await vi.advanceTimersByTimeAsync(0)
    return store.newMailBannerVisible
  }
  expect([await connect(3), await connect(3), await connect(4)]).toEqual([false, false, true])
})
