import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { createApp, h } from 'vue'
import { createMemoryHistory, createRouter, RouterView } from 'vue-router'
import '@/assets/styles/theme.css'
import '@/assets/styles/base.css'
import { DeptApi } from '@/api/DeptApi'
import { FriendApi } from '@/api/FriendApi'
import { GroupApi } from '@/api/GroupApi'
import { GroupInviteApi } from '@/api/GroupInviteApi'
import { SettingApi } from '@/api/SettingApi'
import { UserApi } from '@/api/UserApi'
import { messageError } from '@/constants/toasts'
import { installI18n } from '@/locales'
import { ensureLocaleStore, store } from '@/locales/localeStore'
import { routes } from '@/router/routes'
import { useFriendStore } from '@/store/friendStore'
import { useGroupStore } from '@/store/groupStore'
import { useUserStore } from '@/store/userStore'
import type { Group, Setting, User } from '@/types'
import { type IWindowControl, windowControlKey } from '@/view-logic/platform/windowControl'

vi.mock('@/constants/toasts')

const people = (count: number): User[] =>
  Array.from({ length: count }, (_, index) => ({ id: `p${index}`, name: `Person ${index}`, loginName: `new${index}` }))

let unmount = (): void => {}
async function open(path: string): Promise<void> {
  const sections = routes.find((route) => route.path === '/index')?.children ?? []
  const router = createRouter({
    history: createMemoryHistory('/'),
    routes: sections.map((route) => ({ ...route, path: `/${route.path}` })),
  })
  await router.push(path)
  const app = createApp(() => h(RouterView))
  app.use(store).use(router)
  installI18n(app)
  app.provide(windowControlKey, { isWeb: true } as IWindowControl)
  const place = document.body.appendChild(document.createElement('div'))
  place.style.height = '600px'
  app.mount(place)
  unmount = () => {
    app.unmount()
    place.remove()
  }
}

beforeEach(async () => {
  await page.viewport(1000, 600)
  ensureLocaleStore().setLocale('en-US')
  for (const list of ['friends', 'waitCheckList', 'sentList'] as const) vi.spyOn(FriendApi, list).mockResolvedValue([])
  vi.spyOn(UserApi, 'getUser').mockImplementation(async (id) => ({ id, name: id }))
  vi.spyOn(SettingApi, 'get').mockResolvedValue({} as Setting)
  vi.spyOn(console, 'error').mockReturnValue()
  vi.spyOn(DeptApi, 'list').mockResolvedValue([
    {
      id: 'all',
      label: 'Everybody',
      children: [
        { id: 'dev', label: 'Developers' },
        { id: 'ops', label: 'Operators', children: [] },
      ],
    },
  ])
})
afterEach(() => {
  unmount()
  useFriendStore().resetState()
  useGroupStore().resetState()
  useUserStore().resetState()
  vi.clearAllMocks()
})

test('of thousands of friends the open one is in sight, and a search leads back to the beginning', async () => {
  vi.mocked(FriendApi.friends).mockResolvedValue(people(3000))
  await open('/friend/p2000')
  const row = (name: string) => page.getByRole('button', { name: `Chat with ${name}`, exact: true })
  await expect.element(row('Person 2000')).toBeInViewport()
  await expect.element(row('Person 2000')).toHaveAttribute('aria-current', 'true')
  expect(document.querySelectorAll('.contact-row').length).toBeLessThan(50)

  await page.getByRole('textbox').fill('2999')
  await expect.element(row('Person 2999')).toBeInViewport()
  await expect.element(row('New friends')).toBeInViewport()
  await page.getByRole('textbox').fill('')
  await expect.element(row('Person 2000')).toBeInViewport()
})

test('a department shows its first members, then all; the arrow keys go through tree and grid', async () => {
  vi.spyOn(DeptApi, 'users').mockImplementation(async (_id, _page, size = 0) => people(3000).slice(0, size))
  await open('/dept')
  const tree = page.getByRole('treeitem')
  await tree.first().click()
  expect(tree.elements()).toHaveLength(1)
  await userEvent.keyboard('{ArrowRight}{ArrowDown}{ArrowDown}{Enter}')
  await expect.element(tree.last()).toHaveAttribute('aria-current', 'page')

  const member = (name: string) => page.getByRole('button', { name: `Profile of ${name}`, exact: true })
  await page.getByRole('button', { name: 'Load more members' }).click()
  await vi.waitFor(() => expect(page.getByRole('button', { name: 'Load more members' }).elements()).toEqual([]))
  expect(document.querySelectorAll('.member-card').length).toBeLessThan(200)
  member('Person 0').element().focus()
  await userEvent.keyboard('{ArrowRight}{ArrowDown}{ArrowLeft}')
  // Six of them stand side by side.
  await expect.element(member('Person 6')).toHaveFocus()
  await page.getByRole('textbox').fill('new2999')
  await expect.element(member('Person 2999')).toBeInViewport()
})

test('a search goes through the whole department, also while it shows its first members only', async () => {
  vi.spyOn(DeptApi, 'users').mockImplementation(async (_id, _page, size = 0) => people(3000).slice(0, size))
  await open('/dept/dev')
  await page.getByRole('textbox').fill('new2999')
  await expect.element(page.getByRole('button', { name: 'Profile of Person 2999' })).toBeInViewport()
})

test('a department that does not load says so and is asked for again', async () => {
  vi.spyOn(DeptApi, 'users').mockRejectedValueOnce('down').mockResolvedValue([])
  await open('/dept/dev')
  await page.getByRole('button', { name: 'Refresh' }).click()
  await expect.element(page.getByText('No members in this department yet.')).toBeVisible()
  expect(messageError).toHaveBeenCalledExactlyOnceWith('Failed to load department users')
})

const groups: Group[] = ['Anglers', 'Bakers', 'Climbers'].map((name) => ({ id: name, name, master: 'p0' }))
function serveGroups(members = people(3)): void {
  useUserStore().setUser({ id: 'p0', name: 'Person 0' })
  vi.spyOn(GroupApi, 'list').mockImplementation(async () => groups)
  vi.spyOn(GroupApi, 'get').mockImplementation(
    async (id) => groups.find((group) => group.id === id) ?? { id, name: id },
  )
  vi.spyOn(GroupApi, 'users').mockResolvedValue(members)
  vi.spyOn(GroupApi, 'mutedUsers').mockResolvedValue([])
  for (const list of ['waitCheckList', 'sentList', 'list'] as const) {
    vi.spyOn(GroupInviteApi, list).mockResolvedValue([])
  }
}
const marked = () =>
  [...document.querySelectorAll<HTMLElement>('.contact-row[aria-current]')].map((row) => row.dataset.id)

test('the row of the open group is marked through a search, a new group before it and the pages opened from it', async () => {
  serveGroups()
  await open('/group/Bakers')
  await vi.waitFor(() => expect(marked()).toEqual(['Bakers']))
  await page.getByPlaceholder('Search groups').fill('climb')
  await vi.waitFor(() => expect(marked()).toEqual([]))
  await page.getByPlaceholder('Search groups').fill('ers')
  await vi.waitFor(() => expect(marked()).toEqual(['Bakers']))
  vi.mocked(GroupApi.list).mockResolvedValue([{ id: 'new', name: 'Archers' }, ...groups])
  await useGroupStore().loadData()
  await expect.element(page.getByRole('button', { name: 'Chat with Archers' })).toBeVisible()
  expect(marked()).toEqual(['Bakers'])

  await page.getByRole('button', { name: 'Review' }).click()
  await expect.element(page.getByText('No invite records')).toBeVisible()
  expect(marked()).toEqual(['Bakers'])
  await page.getByRole('button', { name: 'Back' }).click()
  await page.getByRole('button', { name: 'Create Group' }).click()
  await vi.waitFor(() => expect(marked()).toEqual([]))
})

test('a page opened to edit a group that did not load founds none, but loads again', async () => {
  serveGroups()
  vi.mocked(GroupApi.get).mockRejectedValueOnce(new Error('down'))
  const save = vi.spyOn(GroupApi, 'save').mockResolvedValue({ id: 'new', name: 'New' })
  const update = vi.spyOn(GroupApi, 'update').mockResolvedValue(null)
  await open('/group/edit?id=Bakers')
  const name = page.getByRole('textbox', { name: 'Group name' })
  await vi.waitFor(() => expect(messageError).toHaveBeenCalledExactlyOnceWith('down'))
  await expect.element(name).toBeDisabled()
  await page.getByRole('button', { name: 'Save' }).click()
  await expect.element(name).toHaveValue('Bakers')
  expect([save, update].flatMap(({ mock }) => mock.calls)).toEqual([])

  await name.fill('Cooks')
  await userEvent.keyboard('{Enter}')
  await page.getByText('Mute everyone').click()
  // Another user has changed the group since.
  vi.mocked(GroupApi.get).mockResolvedValue({ id: 'Bakers', name: 'Chefs', inviteCheck: '1', announcement: 'Hi' })
  await page.getByRole('button', { name: 'Save' }).click()
  await vi.waitFor(() => expect(update).toHaveBeenCalledOnce())
  expect(update).toHaveBeenCalledWith({
    id: 'Bakers',
    name: 'Cooks',
    avatar: '',
    announcement: 'Hi',
    openInvite: '0',
    inviteCheck: '1',
    prohibition: '1',
    prohibitFriend: '0',
  })
  expect(save).not.toHaveBeenCalled()
})

test('a group of thousands draws the members in sight, whoever runs it first', async () => {
  serveGroups([...people(3000).slice(1), { id: 'p0', name: 'Person 0' }])
  await open('/group/Bakers')
  const cards = page.getByRole('button', { name: /^Profile of/ })
  await expect.element(cards.first()).toHaveAccessibleName('Profile of Person 0')
  expect(cards.elements().length).toBeLessThan(200)
})

test('the last join request shown stays in sight when more are added below it', async () => {
  serveGroups()
  const requests = people(200).map(({ id }) => ({ id, userId: id, fromId: 'p0', groupId: 'Bakers' }))
  vi.mocked(GroupInviteApi.list).mockResolvedValue(requests)
  await open('/group/invite?id=Bakers')
  const rows = () => document.querySelectorAll('.el-table__row')
  await expect.poll(() => rows().length).toBeGreaterThan(0)
  const last = [...rows()].at(-1)
  last?.scrollIntoView({ block: 'end' })
  await expect.poll(() => [...rows()].at(-1)).not.toBe(last)
  // The browser corrects the scroll position in the next frame.
  await new Promise((resolve) => requestAnimationFrame(() => requestAnimationFrame(resolve)))
  await expect.element(last as HTMLElement).toBeInViewport()
})

test('long names of groups, people and departments make no page scroll sideways', async () => {
  const name = 'Donaudampfschifffahrt'.repeat(5)
  serveGroups()
  vi.mocked(UserApi.getUser).mockResolvedValue({ id: name, name, deptId: 'dev' })
  vi.spyOn(DeptApi, 'parent').mockResolvedValue([{ id: 'dev', name }])
  for (const [path, last] of [
    ['group', 'Members (3)'],
    ['friend', 'Department'],
  ] as const) {
    await open(`/${path}/${name}`)
    await expect.element(page.getByText(last, { exact: true })).toBeInTheDocument()
    const body = document.querySelector('.page.column')
    expect(body?.scrollWidth, path).toBe(body?.clientWidth)
    unmount()
  }
})
