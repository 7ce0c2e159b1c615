import { ElPagination, useZIndex } from 'element-plus'
import { afterEach, expect, test, vi } from 'vitest'
import { defineComponent, h, nextTick } from 'vue'
import { UI_KIT_OVERLAY_Z_INDEX } from '@/constants/stacking'
import { ensureLocaleStore } from '@/locales/localeStore'
import { closeMountedApps, mountModalApp, setModalWindowControl } from './mountModalApp'
import { type IWindowControl, useInjectWindowControl } from './windowControl'

afterEach(() => {
  closeMountedApps()
  ensureLocaleStore().resetLocale()
})

test('a mounted view has the z-index and language of the page, also after a language change', async () => {
  let level = 0
  const view = defineComponent(() => {
    level = useZIndex().nextZIndex()
    return () => h(ElPagination, { total: 30, layout: 'total' })
  })
  mountModalApp(view)
  expect(level).toBeGreaterThan(UI_KIT_OVERLAY_Z_INDEX)
  expect(document.body.textContent).toContain('共 30 条')
  ensureLocaleStore().setLocale('en-US')
  await nextTick()
  expect(document.body.textContent).toContain('Total 30')
})

test('a mounted view gets the window control of the page', () => {
  const windowControl: Partial<IWindowControl> = { isWeb: true }
  setModalWindowControl(windowControl as IWindowControl)
  mountModalApp(
    defineComponent(() => {
      const { isWeb } = useInjectWindowControl()
      return () => String(isWeb)
    }),
  )
  expect(document.body.textContent).toBe('true')
})

test('a view can close itself, and sign-out closes the others', () => {
  const closed: string[] = []
  const view = defineComponent({
    props: { name: String, closeDialog: Function },
    setup: (props) => () => h('button', { onClick: () => props.closeDialog?.() }, props.name),
  })
  const open = (name: string) =>
    mountModalApp(view, { name, closeDialog: vi.fn() }, { onClosed: () => closed.push(name) })
  open('card')
  open('picker')
  open('call')
  document.querySelector('button')?.click()
  expect([closed, document.body.textContent]).toEqual([['card'], 'pickercall'])
  closeMountedApps()
  closeMountedApps()
  expect([closed, document.body.textContent]).toEqual([['card', 'picker', 'call'], ''])
})

test('a view that fails to mount leaves no element behind', () => {
  const before = document.body.childElementCount
  vi.spyOn(console, 'warn').mockReturnValue()
  const view = defineComponent(() => {
    throw new Error('broken')
  })
  expect(() => mountModalApp(view)).toThrow('broken')
  expect(document.body.childElementCount).toBe(before)
  closeMountedApps()
})
