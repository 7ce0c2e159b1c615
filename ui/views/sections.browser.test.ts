import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { createApp, h } from 'vue'
import { createMemoryHistory, createRouter, RouterView } from 'vue-router'
import '@/assets/styles/theme.css'
import '@/assets/styles/base.css'
import { DeptApi } from '@/api/DeptApi'
import { FriendApi } from '@/api/FriendApi'
import { SettingApi } from '@/api/SettingApi'
import { UserApi } from '@/api/UserApi'
import { messageError } from '@/constants/toasts'
import { installI18n } from '@/locales'
import { routes } from '@/router/routes'
import { useFriendStore } from '@/store/friendStore'
import { ensureLocaleStore, store } from '@/store/localeStore'
import type { Setting, User } from '@/types'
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

test('a department that does not load says so and is asked for again', async () => {
  vi.spyOn(DeptApi, 'users').mockRejectedValueOnce('down').mockResolvedValue([])
  await open('/dept/dev')
  await page.getByRole('button', { name: 'Refresh' }).click()
  await expect.element(page.getByText('No members in this department yet.')).toBeVisible()
  expect(messageError).toHaveBeenCalledExactlyOnceWith('Failed to load department users')
})
