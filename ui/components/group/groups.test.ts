import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createMemoryHistory, createRouter } from 'vue-router'
import { GroupApi } from '@/api/GroupApi'
import { endRequests } from '@/api/session'
import { TiqApiError } from '@/api/TiqApiError'
import { openUserPicker } from '@/components/picker/openUserPicker'
import { messageError, messageSuccess, messageWarning } from '@/constants/toasts'
import { ensureLocaleStore } from '@/locales/localeStore'
import { useChatStore } from '@/store/chatStore'
import { useGroupStore } from '@/store/groupStore'
import { saveAnnouncement } from '@/store/services/groupAnnouncement'
import { useUserStore } from '@/store/userStore'
import type { Group, UserSelectItem } from '@/types'
import { closeMountedApps, setModalRouter } from '@/view-logic/platform/mountModalApp'
import { showAddGroupUser } from './changeMembers'
import { handleEditAnnouncement } from './editGroup'
import { quickGroup } from './quickGroup'
import { showGroup } from './showGroup'

vi.mock('@/constants/toasts')
vi.mock('@/components/picker/openUserPicker')

const team: Group = { id: 'team', name: 'Team', master: 'me', openInvite: '1', announcement: 'Hello' }
const denied = new TiqApiError('', 400, { errorCode: 'GROUP_NOT_FOUND' })

beforeEach(() => {
  ensureLocaleStore().setLocale('en-US')
  vi.spyOn(console, 'error').mockReturnValue()
  vi.spyOn(GroupApi, 'get').mockResolvedValue(team)
  vi.spyOn(GroupApi, 'list').mockResolvedValue([])
  useUserStore().setUser({ id: 'me', name: 'Me' })
  useChatStore().chats = [{ id: 'team', name: 'Team', avatar: '', type: 'group' }]
  setModalRouter(
    createRouter({ history: createMemoryHistory(), routes: [{ path: '/:id?', name: 'group', component: {} }] }),
  )
})
afterEach(() => {
  closeMountedApps()
  useGroupStore().resetState()
  useUserStore().resetState()
  vi.restoreAllMocks()
  vi.clearAllMocks()
})

const button = (name: string) =>
  [...document.querySelectorAll('button')].find((element) => element.textContent?.trim() === name)

test.each<[string, unknown, string, boolean, 'messageWarning' | 'messageError' | undefined]>([
  ['that is there', undefined, 'Team', false, undefined],
  ['that is closed to me', denied, 'You are no longer a member of this group', true, 'messageWarning'],
  ['that does not load', new Error('no line'), 'Failed to load group details', false, 'messageError'],
])('the card of a group %s', async (_what, error, text, isChatDisabled, toast) => {
  if (error) vi.mocked(GroupApi.get).mockRejectedValue(error)
  showGroup('team', true)
  showGroup('team', true)
  await vi.waitFor(() => expect(document.querySelector('.el-dialog__body')?.textContent).toContain(text))
  expect(document.querySelectorAll('.el-dialog')).toHaveLength(1)
  expect(button('Chat')?.disabled).toBe(isChatDisabled)
  expect([messageWarning, messageError].filter((show) => vi.mocked(show).mock.calls.length)).toEqual(
    toast ? [{ messageWarning, messageError }[toast]] : [],
  )
})

test.each<[string, string | undefined]>([
  ['Four', 'Announcement must be at least 5 characters'],
  ['x'.repeat(101), 'Announcement cannot exceed 100 characters'],
  ['Five!', undefined],
  ['', undefined],
])('the announcement %j goes to the whole group, or is refused: %s', async (text, refusal) => {
  const update = vi.spyOn(GroupApi, 'update').mockResolvedValue(null)
  handleEditAnnouncement(team)
  const field = await vi.waitUntil(() => document.querySelector('textarea'))
  expect(field.value).toBe('Hello')
  field.value = text
  field.dispatchEvent(new Event('input'))
  await Promise.resolve()
  button('Save')?.click()
  if (refusal) {
    await vi.waitFor(() => expect(document.querySelector('.el-form-item__error')?.textContent?.trim()).toBe(refusal))
    await vi.waitFor(() => expect(messageError).toHaveBeenCalledExactlyOnceWith('Failed to save announcement'))
    expect(update).not.toHaveBeenCalled()
    return
  }
  await vi.waitFor(() => expect(messageSuccess).toHaveBeenCalledExactlyOnceWith('Announcement saved'))
  expect(update).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ name: 'Team', announcement: text }))
  expect(useChatStore().chatMessage.team?.at(-1)).toMatchObject({
    content: `@[Everyone] Announcement: ${text}`,
    extend: { atAll: true },
    localStatus: 'sending',
  })
})

test('an announcement that is saved after the sign-out is not sent', async () => {
  vi.spyOn(GroupApi, 'update').mockImplementation(async () => endRequests())
  await expect(saveAnnouncement('left', 'Hello')).rejects.toThrow()
  expect(useChatStore().chatMessage.left).toBeUndefined()
})

const picked = (id: string, more: Partial<UserSelectItem> = {}) => ({ id, name: id, ...more }) as UserSelectItem

test("a quick group is named after up to nine members, without the user's remarks", async () => {
  const found = vi.spyOn(GroupApi, 'quickGroup').mockResolvedValue(null)
  quickGroup({ id: 'ann', name: 'Ann' })
  const [options] = vi.mocked(openUserPicker).mock.calls[0] ?? []
  expect(options).toMatchObject({ minUsers: 3, initialUsers: [{ id: 'ann' }] })
  const others = [...'bcdefghijk'].map((id) => picked(id))
  await options?.onConfirm([picked('ann', { remark: 'The nag', name: 'Ann' }), ...others])
  expect(found).toHaveBeenCalledExactlyOnceWith({
    name: 'Ann, b, c, d, e, f, g, h, i group chat',
    userIds: ['ann', ...'bcdefghijk'],
  })
})

test('the picker hides members, and additions that need a review say so', async () => {
  vi.spyOn(GroupApi, 'addUsers').mockResolvedValueOnce([]).mockResolvedValueOnce(['bob']).mockRejectedValue(denied)
  useGroupStore().currentGroupUsers = [{ id: 'ann', name: 'Ann' }]
  showAddGroupUser(team)
  const [options] = vi.mocked(openUserPicker).mock.calls[0] ?? []
  expect([picked('ann'), picked('bob')].map((user) => options?.filterCandidate?.(user))).toEqual([false, true])
  await options?.onConfirm([picked('bob')])
  await options?.onConfirm([picked('bob')])
  expect(vi.mocked(messageWarning).mock.calls).toEqual([['Please wait for approval']])
  await expect(options?.onConfirm([picked('bob')])).rejects.toBe(denied)
  expect(messageWarning).toHaveBeenLastCalledWith('The group chat does not exist.')
})
