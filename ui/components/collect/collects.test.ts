import { enableAutoUnmount, flushPromises, mount } from '@vue/test-utils'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { CollectApi } from '@/api/CollectApi'
import { FetchRequest } from '@/api/FetchRequest'
import { GroupApi } from '@/api/GroupApi'
import { TiqApiError } from '@/api/TiqApiError'
import { UserApi } from '@/api/UserApi'
import { messageError, messageWarning } from '@/constants/toasts'
import { i18n } from '@/locales'
import { ensureLocaleStore, store } from '@/locales/localeStore'
import { useChatStore } from '@/store/chatStore'
import { useUserStore } from '@/store/userStore'
import type { Collect } from '@/types'
import { openCollectSourceChat } from '@/view-logic/collect/openCollectSourceChat'
import { closeMountedApps } from '@/view-logic/platform/mountModalApp'
import CollectRow from './CollectRow.vue'
import { showCollectNote } from './showCollectNote'

vi.mock('@/constants/toasts')
enableAutoUnmount(afterEach)

const kept: Collect = {
  id: '5',
  fromId: 'ann',
  content: 'See https://example.com',
  messageType: 'text',
  extend: { chatType: 'group', quoteMessage: undefined },
  chatId: 'team',
  sourceMessageId: '7',
}

beforeEach(() => {
  vi.restoreAllMocks()
  vi.clearAllMocks()
  vi.spyOn(console, 'error').mockReturnValue()
  ensureLocaleStore().setLocale('en-US')
  useUserStore().storeUser('ann', { name: 'Ann' })
})
afterEach(closeMountedApps)

const field = () => document.querySelector('textarea')
const button = (name: string) =>
  [...document.querySelectorAll('button')].find((element) => element.textContent?.trim() === name)
function write(text: string): void {
  const box = field()
  if (box) box.value = text
  box?.dispatchEvent(new Event('input'))
}

test("an edit loads the favourite first, changes its text only and doesn't affect the next note", async () => {
  let answer: (collect: Collect) => void = () => {}
  vi.spyOn(CollectApi, 'get').mockReturnValue(
    new Promise((resolve) => {
      answer = resolve
    }),
  )
  const put = vi.spyOn(FetchRequest, 'put').mockResolvedValue(undefined)
  const post = vi.spyOn(FetchRequest, 'post').mockResolvedValue(undefined)
  const onSaved = vi.fn()

  showCollectNote(onSaved, kept)
  await vi.waitFor(() => expect(field()?.readOnly).toBe(true))
  button('OK')?.click()
  closeMountedApps()

  showCollectNote(onSaved)
  answer({ ...kept, content: 'Newer', createTime: 'today' })
  await vi.waitFor(() => expect(field()?.value).toBe(''))
  write(' Milk')
  for (let press = 0; press < 2; press += 1) button('OK')?.click()
  await vi.waitFor(() => expect(onSaved).toHaveBeenCalledOnce())
  expect(post.mock.calls.map(([, body]) => JSON.parse(String(body)))).toEqual([
    { content: ' Milk', messageType: 'text' },
  ])
  expect(put).not.toHaveBeenCalled()
  closeMountedApps()

  showCollectNote(onSaved, kept)
  await vi.waitFor(() => expect(field()?.value).toBe('Newer'))
  write('Newest')
  button('OK')?.click()
  await vi.waitFor(() => expect(put).toHaveBeenCalledOnce())
  expect(JSON.parse(String(put.mock.lastCall?.[1]))).toEqual({
    ...kept,
    content: 'Newest',
    extend: '{"chatType":"group"}',
  })
})

test.each([
  { failure: new Error('offline'), reloads: 0 },
  { failure: new TiqApiError('gone', 404, { errorCode: 'NOT_FOUND' }), reloads: 1 },
])('a favourite that does not load ($failure.message) is not edited; a deleted one leaves the list', async (given) => {
  vi.spyOn(CollectApi, 'get').mockRejectedValue(given.failure)
  const reload = vi.fn()
  showCollectNote(reload, kept)
  await vi.waitFor(() => expect(vi.mocked(messageError).mock.calls).toEqual([[given.failure.message]]))
  expect(field()).toBeNull()
  expect(reload).toHaveBeenCalledTimes(given.reloads)
})

test("a click on a text opens the editor, a click on a link doesn't", async () => {
  const row = mount(CollectRow, { props: { collect: kept }, global: { plugins: [store, i18n] } })
  await row.get('a').trigger('click')
  expect(row.emitted('edit')).toBeUndefined()
  await row.get('pre').trigger('click')
  expect(row.emitted('edit')).toHaveLength(1)
})

test.each([
  { chat: 'a listed chat', id: 'listed', opens: 'listed' },
  { chat: 'a group', id: 'team', opens: 'team' },
  { chat: 'somebody', id: 'ann', type: 'friend', opens: 'ann' },
  { chat: 'a group left since', id: 'left', warns: 'You left' },
  { chat: 'a group after leaving the page', id: 'team', isGone: true },
] as const)('a favourite leads to $chat', async ({ id, ...wanted }) => {
  const chatStore = useChatStore()
  const listed = { id: 'listed', name: 'Listed', avatar: '', type: 'group' } as const
  vi.spyOn(chatStore, 'getChat').mockImplementation((chatId) => (chatId === 'listed' ? listed : null))
  const openChat = vi.spyOn(chatStore, 'openChat').mockResolvedValue()
  vi.spyOn(UserApi, 'getUser').mockImplementation(async (userId) => ({ id: userId, name: 'Ann' }))
  vi.spyOn(GroupApi, 'get').mockImplementation(async (groupId) => {
    if (groupId === 'left') throw new TiqApiError('You left', 403, { errorCode: 'GROUP_MEMBER_NOT_FOUND' })
    return { id: groupId, name: 'Team' }
  })
  const extend = JSON.stringify({ chatType: 'type' in wanted ? wanted.type : 'group' })
  await openCollectSourceChat({ ...kept, chatId: id, extend }, () => !('isGone' in wanted))
  await flushPromises()
  expect(openChat.mock.calls.map(([chat]) => chat.id)).toEqual('opens' in wanted ? [wanted.opens] : [])
  expect(vi.mocked(messageWarning).mock.calls.flat()).toEqual('warns' in wanted ? [wanted.warns] : [])
})
