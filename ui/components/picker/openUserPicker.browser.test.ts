import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { type Locator, page, userEvent } from 'vitest/browser'
import '@/assets/styles/theme.css'
import { DeptApi } from '@/api/DeptApi'
import { FriendApi } from '@/api/FriendApi'
import { UserApi } from '@/api/UserApi'
import { messageError, messageWarning } from '@/constants/toasts'
import { ensureLocaleStore } from '@/locales/localeStore'
import { useChatStore } from '@/store/chatStore'
import { useUserStore } from '@/store/userStore'
import type { Chat, User, UserSelectItem } from '@/types'
import type { UserPickerOptions } from '@/view-logic/picker/userPickerOptions'
import { closeMountedApps } from '@/view-logic/platform/mountModalApp'
import { openUserPicker } from './openUserPicker'

vi.mock('@/constants/toasts')

const me: User = { id: '1', name: 'Me' }
const [ann, bob, cleo, dan] = ['Ann', 'Bob', 'Cleo', 'Dan'].map((name, index): User => ({ id: `${index + 2}`, name }))
const friends = [ann, bob, cleo, dan].filter((user) => user !== undefined)

const row = (name: string) => page.getByRole('checkbox', { name })
const button = (name: string) => page.getByRole('button', { name, exact: true })
const isOpen = (): boolean => document.querySelector('[role=dialog]') !== null

/** Opens a picker that accepts every choice. Returns the accepted ones. */
function open(options: Partial<UserPickerOptions> = {}) {
  const onConfirm = vi.fn<(chosen: UserSelectItem[]) => unknown>()
  const close = openUserPicker({ preset: 'friendsOnly', onConfirm, ...options })
  return { close, onConfirm, chosen: () => onConfirm.mock.lastCall?.[0].map(({ name }) => name) }
}

beforeEach(() => {
  ensureLocaleStore().setLocale('en-US')
  useUserStore().setUser(me)
  useChatStore().chats = []
  vi.spyOn(FriendApi, 'friends').mockResolvedValue(friends)
  vi.spyOn(DeptApi, 'users').mockResolvedValue([])
  vi.spyOn(DeptApi, 'list').mockResolvedValue([
    { id: 'sales', label: 'Sales', children: [{ id: 'dev', label: 'Dev' }] },
  ])
  vi.spyOn(UserApi, 'getUser').mockRejectedValue('nobody is asked for one by one')
})
afterEach(() => {
  closeMountedApps()
  vi.clearAllMocks()
})

/** Reaches an element with the Tab key. */
async function tabTo(place: Locator): Promise<void> {
  await expect.element(place).toBeVisible()
  for (let steps = 0; document.activeElement !== place.element(); steps += 1) {
    if (steps > 20) throw new Error(`Tab never comes to ${place.selector}`)
    await userEvent.keyboard('{Tab}')
  }
}

test.each(['drawer', 'dialog'] as const)('a %s can be searched and filled by keyboard alone', async (container) => {
  const { chosen } = open({ container })
  await expect.element(row('Ann')).toBeVisible()
  await tabTo(page.getByRole('textbox'))
  await userEvent.keyboard('b')
  await expect.element(row('Ann')).not.toBeInTheDocument()
  await tabTo(row('Bob'))
  await userEvent.keyboard(' ')
  await tabTo(page.getByRole('textbox'))
  await userEvent.keyboard('{Backspace}')
  await tabTo(row('Bob'))
  await userEvent.keyboard('{ArrowDown} ')
  await tabTo(button('OK'))
  await userEvent.keyboard('{Enter}')
  await vi.waitFor(() => expect(isOpen()).toBe(false))
  expect(chosen()).toEqual(['Me', 'Bob', 'Cleo'])
})

test.each(['drawer', 'dialog'] as const)('a double click confirms a %s once', async (container) => {
  const { onConfirm } = open({ container })
  await row('Ann').click()
  await button('OK').dblClick()
  await vi.waitFor(() => expect(isOpen()).toBe(false))
  expect(onConfirm).toHaveBeenCalledTimes(1)
})

test('runs onConfirm once, and stays open if it rejects', async () => {
  const answers: { resolve: () => void; reject: (reason: string) => void }[] = []
  const onConfirm = vi.fn(() => new Promise<void>((resolve, reject) => answers.push({ resolve, reject })))
  open({ onConfirm })
  await row('Ann').click()
  await button('OK').click()
  await userEvent.keyboard('{Enter}')
  answers[0]?.reject('cancel')
  await expect.element(button('OK')).toBeEnabled()
  await expect.element(row('Ann')).toBeChecked()

  await row('Bob').click()
  await button('OK').click()
  expect(onConfirm).toHaveBeenCalledTimes(2)
  await new Promise((resolve) => setTimeout(resolve, 300))
  expect(isOpen()).toBe(true)
  answers[1]?.resolve()
  await vi.waitFor(() => expect(document.body.textContent.trim()).toBe(''))
})

test('the caller can close it without a result', async () => {
  const { close, onConfirm } = open()
  await expect.element(row('Ann')).toBeVisible()
  close()
  expect(isOpen()).toBe(false)
  expect(onConfirm).not.toHaveBeenCalled()
})

test("initial users can't be deselected, and the limit holds", async () => {
  const eve = { id: '9', name: 'Eve' }
  const { chosen } = open({
    initialUsers: [eve],
    extraCandidates: [eve, ...friends],
    filterCandidate: ({ name }) => name !== 'Dan',
    maxUsers: 4,
    minUsers: 3,
  })
  await expect.element(row('Eve')).toHaveAttribute('aria-disabled', 'true')
  expect(page.getByRole('checkbox').elements()).toHaveLength(4)
  await button('OK').click()
  expect(messageWarning).toHaveBeenLastCalledWith('Select at least 3 users')
  expect(page.getByRole('button', { name: 'Close this tag' }).elements()).toEqual([])

  await row('Cleo').click()
  await row('Ann').click()
  await row('Bob').click({ force: true })
  await expect.element(row('Bob')).not.toBeChecked()
  await page.getByRole('button', { name: 'Close this tag' }).first().click()
  await row('Bob').click()
  await button('OK').click()
  expect(chosen()).toEqual(['Me', 'Eve', 'Ann', 'Bob'])
})

test('single selection keeps the latest choice, unless an initial user is selected', async () => {
  const radio = (name: string) => page.getByRole('radio', { name })
  const single = { selectionMode: 'single', chooseCurrentUser: false } as const
  const { chosen } = open(single)
  await radio('Ann').click()
  await radio('Bob').click()
  await button('OK').click()
  expect(chosen()).toEqual(['Bob'])
  await vi.waitFor(() => expect(isOpen()).toBe(false))

  open({ ...single, initialUsers: friends.slice(0, 1) })
  await radio('Bob').click()
  expect(messageWarning).toHaveBeenLastCalledWith('Initial users cannot be deselected')
  await expect.element(radio('Ann')).toBeChecked()
})

test('more initial users than the limit are not selected at all', async () => {
  open({ initialUsers: friends, maxUsers: 4 })
  await expect.element(page.getByText('Selected users (0/4)')).toBeVisible()
  expect(messageWarning).toHaveBeenLastCalledWith('You can select up to 4 users')
})

test('the list shows the tab and department that were opened last', async () => {
  const answers = new Map<string, (users: User[]) => void>()
  const later = (name: string) => new Promise<User[]>((resolve) => answers.set(name, resolve))
  vi.mocked(FriendApi.friends).mockReturnValue(later('friends'))
  vi.spyOn(DeptApi, 'users').mockImplementation(later)
  vi.spyOn(DeptApi, 'list').mockResolvedValue([
    { id: 'sales', label: 'Sales', children: [{ id: 'dev', label: 'Dev' }] },
  ])
  open({ preset: 'friendAndDept' })
  const choose = async (label: string) => {
    const department = page.getByRole('treeitem', { name: label }).last()
    await tabTo(page.getByRole('combobox'))
    await userEvent.keyboard('{Enter}')
    await expect.element(department).toBeVisible()
    while (document.activeElement !== department.element()) await userEvent.keyboard('{ArrowDown}')
    await userEvent.keyboard('{Enter}')
    // Element Plus closes its list again after 200 ms, even if it was reopened.
    await new Promise((resolve) => setTimeout(resolve, 250))
  }
  await page.getByRole('tab', { name: 'Organization' }).click()
  await choose('Sales')
  await choose('Dev')
  answers.get('dev')?.([{ id: '5', name: 'Developer' }])
  await expect.element(row('Developer')).toBeVisible()
  answers.get('sales')?.([{ id: '6', name: 'Seller' }])
  answers.get('friends')?.(friends)
  await new Promise((resolve) => setTimeout(resolve, 50))
  expect(page.getByRole('checkbox').elements()).toHaveLength(1)

  vi.mocked(DeptApi.users).mockRejectedValue('down')
  await choose('Sales')
  await vi.waitFor(() => expect(messageError).toHaveBeenLastCalledWith('Failed to load department users'))
  await expect.element(row('Developer')).toBeVisible()
  await expect.element(page.getByRole('dialog').getByText('Dev', { exact: true })).toBeVisible()
})

test('a department of thousands of members renders at once and completely', async () => {
  const everybody = Array.from({ length: 5000 }, (_, index): User => ({ id: `p${index}`, name: `Person ${index}` }))
  vi.mocked(DeptApi.users).mockResolvedValue(everybody)
  const { chosen } = open({ tabs: { dept: true }, bisId: 'all', chooseCurrentUser: false })
  await expect.element(row('Person 0')).toBeVisible()
  expect(page.getByRole('checkbox').elements().length).toBeLessThan(60)
  await page.getByRole('textbox').fill('4999')
  await row('Person 4999').click()
  await button('OK').click()
  expect(chosen()).toEqual(['Person 4999'])
  expect(UserApi.getUser).not.toHaveBeenCalled()
})

test("the chat tab shows if there are chats, and a new chat doesn't switch to it", async () => {
  const group: Chat = { id: 'g', name: 'Hiking', avatar: '', type: 'group' }
  const { onConfirm } = open({ preset: 'imDefault', chooseCurrentUser: false })
  await expect.element(row('Ann')).toBeVisible()
  expect(page.getByRole('tab', { name: 'Chats' }).elements()).toEqual([])
  useChatStore().chats = [group]
  await page.getByRole('tab', { name: 'Chats' }).click()
  await row('Hiking').click()
  useChatStore().chats = []
  await expect.element(row('Ann')).toBeVisible()
  await button('OK').click()
  expect(onConfirm).toHaveBeenCalledWith([expect.objectContaining({ id: 'g', chatType: 'group' })])
})

test('a list that failed to load can be retried', async () => {
  vi.mocked(FriendApi.friends).mockRejectedValueOnce('down')
  open()
  await button('Refresh').click()
  await expect.element(row('Ann')).toBeVisible()
  expect(messageError).toHaveBeenCalledExactlyOnceWith('Failed to load users')
})
