import { flushPromises, mount } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { i18n } from '@/locales'
import { store } from '@/locales/localeStore'
import { setMuted, setPinned } from '@/view-logic/chat/chatSettings'
import ChatToggle from './ChatToggle.vue'

vi.mock('@/view-logic/chat/chatSettings')

test.each([
  ['pin', 0, setPinned],
  ['mute', 1, setMuted],
])('the "%s" switch takes no clicks while it is saved', async (_, place, save) => {
  let finish = (): void => {}
  vi.mocked(save).mockReturnValue(new Promise((resolve) => (finish = resolve)))
  const wrapper = mount(ChatToggle, { props: { chatId: '7' }, global: { plugins: [store, i18n] } })
  const click = (): unknown => wrapper.findAll('.el-switch')[place]?.trigger('click')
  await click()
  await click()
  expect(save).toHaveBeenCalledExactlyOnceWith('7', true)
  finish()
  await flushPromises()
  await click()
  expect(save).toHaveBeenCalledTimes(2)
})
