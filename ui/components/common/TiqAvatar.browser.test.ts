import { config, mount } from '@vue/test-utils'
import { expect, test } from 'vitest'
import { store } from '@/locales/localeStore'
import TiqAvatar from './TiqAvatar.vue'

config.global.plugins = [store]

test.each([
  { width: 5712, height: 4284, isShown: true },
  { width: 8000, height: 8000, isShown: false },
])('draws a picture of $width x $height pixels once it is complete: $isShown', async ({ width, height, isShown }) => {
  const img = Object.assign(document.createElement('canvas'), { width, height }).toDataURL()
  const wrapper = mount(TiqAvatar, { props: { img, name: 'Ann' }, attachTo: document.body })
  const isDrawn = (): boolean => wrapper.get('img').element.checkVisibility({ visibilityProperty: true })
  // A server may never send the end of the file.
  expect(isDrawn()).toBe(false)
  if (isShown) await expect.poll(isDrawn).toBe(true)
  else await expect.poll(() => wrapper.text()).toBe('A')
  wrapper.unmount()
})

test('keeps the picture in sight while the next one is loaded, as after each change of a profile', async () => {
  const img = `${location.origin}/dev/assets/client.png`
  const wrapper = mount(TiqAvatar, { props: { img: `${img}?v=1` }, attachTo: document.body })
  const isDrawn = (): boolean => wrapper.get('img').element.checkVisibility({ visibilityProperty: true })
  await expect.poll(isDrawn).toBe(true)
  await wrapper.setProps({ img: `${img}?v=2` })
  expect(isDrawn()).toBe(true)
  wrapper.unmount()
})
