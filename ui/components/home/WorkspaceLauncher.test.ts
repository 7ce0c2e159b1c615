import { mount } from '@vue/test-utils'
import { afterEach, expect, test, vi } from 'vitest'
import { h } from 'vue'
import { i18n } from '@/locales'
import { registerPlugins } from '@/plugins'
import WorkspaceLauncher from './WorkspaceLauncher.vue'

afterEach(() => vi.useRealTimers())

const entry = (name: string, count?: number, isVisible = true) => ({
  component: { render: () => h('a', name) },
  isVisible: () => isVisible,
  badgeCount: () => count as number,
})
registerPlugins([
  { homeViewPlugins: () => [entry('mail', 3), entry('disk', -2), entry('files', Number.NaN)] },
  { homeViewPlugins: () => [entry('off', 7, false), entry('ai'), entry('meetings', 5)] },
])

test('stays open while the pointer moves to the panel, closes after a choice, and sums up the badges', async () => {
  vi.useFakeTimers()
  const launcher = mount(WorkspaceLauncher, { global: { plugins: [i18n] } })
  const panel = () => launcher.find('.grid').exists() && launcher.get('.grid').text()
  expect(launcher.get('.badge').text()).toBe('8')
  expect(panel()).toBe(false)

  await launcher.trigger('pointerenter')
  expect(panel()).toBe('maildiskfilesaimeetings')
  await launcher.trigger('pointerleave')
  await vi.advanceTimersByTimeAsync(100)
  await launcher.trigger('pointerenter')
  await vi.advanceTimersByTimeAsync(1000)
  expect(panel()).not.toBe(false)
  await launcher.trigger('pointerleave')
  await vi.advanceTimersByTimeAsync(120)
  expect(panel()).toBe(false)

  await launcher.trigger('pointerenter')
  await launcher.get('a').trigger('click')
  expect(panel()).toBe(false)
})

test('Escape closes the panel and returns the focus to the button', async () => {
  const launcher = mount(WorkspaceLauncher, { global: { plugins: [i18n] }, attachTo: document.body })
  const button = launcher.get('button')
  button.element.focus()
  await button.trigger('click')
  const link = launcher.get<HTMLElement>('a')
  link.element.tabIndex = 0
  link.element.focus()
  await link.trigger('keydown', { key: 'Escape' })
  expect(launcher.find('.grid').exists()).toBe(false)
  expect(document.activeElement).toBe(button.element)
  launcher.unmount()
})

test('a tap opens the panel, and a tap elsewhere closes it', async () => {
  vi.useFakeTimers()
  const launcher = mount(WorkspaceLauncher, { global: { plugins: [i18n] } })
  for (const event of ['pointerenter', 'pointerleave']) await launcher.trigger(event)
  await launcher.get('button').trigger('click')
  await vi.advanceTimersByTimeAsync(1000)
  expect(launcher.find('.grid').exists()).toBe(true)
  await launcher.get('button').trigger('focusout')
  await vi.advanceTimersByTimeAsync(1000)
  expect(launcher.find('.grid').exists()).toBe(false)
})
