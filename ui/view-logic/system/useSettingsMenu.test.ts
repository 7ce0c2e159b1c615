import { mount } from '@vue/test-utils'
import { beforeEach, expect, test, vi } from 'vitest'
import { computed, h, KeepAlive } from 'vue'
import { createMemoryHistory, createRouter, RouterView } from 'vue-router'
import { SysConfigApi } from '@/api/SysConfigApi'
import { i18n } from '@/locales'
import { store } from '@/locales/localeStore'
import { useSettingsMenu } from './useSettingsMenu'

vi.mock('@/api/SysConfigApi')
vi.stubGlobal('matchMedia', () => ({ matches: false }))

const Settings = {
  setup() {
    const { groups } = useSettingsMenu()
    const keys = computed(() => groups.value.map(({ items }) => items.map(({ key }) => key).join(' ')))
    return () => h('p', keys.value.join(' | '))
  },
}
const nothing = { render: () => null }

async function open(path: string) {
  const router = createRouter({
    history: createMemoryHistory(),
    routes: [
      { path: '/index/chat', component: nothing },
      {
        path: '/index/system',
        name: 'systemBox',
        component: Settings,
        children: ['user', 'operLog'].map((page) => ({
          path: page,
          name: page === 'user' ? 'sys-user' : page,
          component: nothing,
        })),
      },
    ],
  })
  await router.push(path)
  const wrapper = mount(
    () => h(RouterView, null, { default: ({ Component }: { Component: object }) => h(KeepAlive, () => h(Component)) }),
    { global: { plugins: [store, i18n, router] } },
  )
  return { wrapper, path: () => router.currentRoute.value.path, go: (to: string) => router.push(to) }
}

beforeEach(() => {
  vi.mocked(SysConfigApi.getConfig).mockResolvedValue({})
  vi.mocked(SysConfigApi.getPermission).mockResolvedValue([])
})

const own = 'profile password devices | language chat theme info'
test.each([
  [[], undefined, own],
  [['tiq:server:log'], false, `${own} | loginLog operLog`],
  [['tiq:plugin:system'], true, `${own} | message sensitive mcpClient`],
])('with the rights %j and showMcp %j the menu has %s', async (rights, showMcp, menu) => {
  vi.mocked(SysConfigApi.getConfig).mockResolvedValue({ showMcp })
  vi.mocked(SysConfigApi.getPermission).mockResolvedValue(rights)
  const { wrapper } = await open('/index/system/user')
  await expect.poll(() => wrapper.text()).toBe(menu)
})

test('redirects to the profile if the open page is no longer in the menu', async () => {
  const { path } = await open('/index/system/operLog')
  await expect.poll(path).toBe('/index/system/user')
})

test('a slow response does not redirect a user who has left the settings', async () => {
  let answer = (_rights: string[]): void => {}
  vi.mocked(SysConfigApi.getPermission).mockReturnValue(
    new Promise((resolve) => {
      answer = resolve
    }),
  )
  const { path, go } = await open('/index/system')
  await vi.waitFor(() => expect(SysConfigApi.getPermission).toHaveBeenCalled())
  await go('/index/chat')
  answer([])
  await new Promise((resolve) => setTimeout(resolve))
  expect(path()).toBe('/index/chat')
})
