import { expect, it, vi } from 'vitest'
import { useWsStore } from '@/store/wsStore'
import type { IWindowControl } from '@/view-logic/platform/windowControl'
import { setupWindowEvents } from './windowEvents'

it('starts as blurred if another window already has the focus', () => {
  vi.spyOn(document, 'hasFocus').mockReturnValue(false)
  const listen = vi.fn()
  const control: Partial<IWindowControl> = { onBlur: listen, onFocus: listen, onResume: listen, onSleep: listen }
  setupWindowEvents(control as IWindowControl)
  expect(useWsStore().blur).toBe(true)
})
