import { mount } from '@vue/test-utils'
import { expect, test } from 'vitest'
import { createMemoryHistory, createRouter } from 'vue-router'
import FlatSidebarMenu from './FlatSidebarMenu.vue'
import type { FlatSidebarMenuItem } from './flatSidebarMenu'

const page = { template: '<p />' }

async function menu(items: FlatSidebarMenuItem[]) {
  const routes = [
    { path: '/', component: page },
    { path: '/a', component: page },
  ]
  const router = createRouter({ history: createMemoryHistory(), routes })
  await router.push('/')
  return { router, wrapper: mount(FlatSidebarMenu, { props: { items }, global: { plugins: [router] } }) }
}

test('a click on a row selects it and navigates, unless it is disabled', async () => {
  const open = { key: 'open', label: 'Open', to: '/a' }
  const { router, wrapper } = await menu([{ ...open, key: 'shut', disabled: true }, open])
  const [shut, link] = wrapper.findAll('a')
  await shut?.trigger('click')
  await router.isReady()
  expect([router.currentRoute.value.path, wrapper.emitted('select')]).toEqual(['/', undefined])
  await link?.trigger('click')
  await expect.poll(() => router.currentRoute.value.path).toBe('/a')
  expect(wrapper.emitted('select')).toEqual([[open]])
})

test('shows no badge for 0 or an empty text', async () => {
  const { wrapper } = await menu(
    [0, 3, '', 'new', undefined].map((badge, key) => ({ key: `${key}`, label: 'x', badge })),
  )
  expect(wrapper.findAll('.badge').map((badge) => badge.text())).toEqual(['3', 'new'])
})
