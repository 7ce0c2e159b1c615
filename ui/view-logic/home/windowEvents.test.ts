import { expect, it, vi } from 'vitest'
import { useWsStore } from '@/store/wsStore'
import type { IWindowControl } from '@/view-logic/platform/windowControl'
import { setupWindowEvents } from './windowEvents'

it('knows a window that has been behind others since before anybody listened', () => {
  vi.spyOn(document, 'hasFocus').mockReturnValue(false)
  const listen = vi.fn()
  const control: Partial<IWindowControl> = { onBlur: listen, onFocus: listen, onResume: listen, onSleep: listen }
  setupWindowEvents(control as IWindowControl)
  expect(useWsStore().blur).toBe(true)
})
