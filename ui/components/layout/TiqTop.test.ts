import { mount } from '@vue/test-utils'
import { afterEach, expect, test, vi } from 'vitest'
import { i18n, updateI18nLocale } from '@/locales'
import { type IWindowControl, windowControlKey } from '@/view-logic/platform/windowControl'
import TiqTop from './TiqTop.vue'

const back = vi.fn()
vi.mock('vue-router', () => ({ useRouter: () => ({ back }) }))
afterEach(() => vi.unstubAllGlobals())

function top(props: { back?: boolean; backMode?: 'emit' }, { isWeb = false, platform = 'linux' } = {}) {
  updateI18nLocale('en-US')
  vi.stubGlobal('desktopBridge', { process: { platform } })
  const control = { isWeb, min: vi.fn(), max: vi.fn(), close: vi.fn() }
  const provide = { [windowControlKey as symbol]: control as Partial<IWindowControl> }
  return { control, wrapper: mount(TiqTop, { props, global: { plugins: [i18n], provide } }) }
}

test.each([
  [{ platform: 'win32' }, 3],
  [{ platform: 'linux' }, 3],
  [{ platform: 'darwin' }, 0],
  [{ isWeb: true }, 0],
])('%j has %i window buttons', (place, count) => {
  expect(top({}, place).wrapper.findAll('button')).toHaveLength(count)
})

test('the window buttons work, and the middle one toggles between "Maximize" and "Restore"', async () => {
  const { control, wrapper } = top({})
  const labels: (string | undefined)[] = []
  for (const index of [0, 1, 1, 2]) {
    const button = wrapper.findAll('button')[index]
    labels.push(button?.attributes('aria-label'))
    await button?.trigger('click')
  }
  expect(labels).toEqual(['Minimize', 'Maximize', 'Restore', 'Close'])
  expect([control.min, control.max, control.close].map(({ mock }) => mock.calls.length)).toEqual([1, 2, 1])
})

test('every bar shows "Restore" after the window was maximised without its button', async () => {
  const label = (bar: ReturnType<typeof top>) => bar.wrapper.findAll('button')[1]?.attributes('aria-label')
  const before = top({})
  vi.stubGlobal('screen', { availWidth: 1000, availHeight: 700 })
  dispatchEvent(new Event('resize'))
  await vi.waitFor(() => expect([label(before), label(top({}))]).toEqual(['Restore', 'Restore']))
})

test('"Back" emits an event if the page handles it, and else uses the router', async () => {
  const own = top({ back: true, backMode: 'emit' }).wrapper
  await own.get('button').trigger('click')
  expect(own.emitted('back')).toHaveLength(1)
  expect(back).not.toHaveBeenCalled()
  await top({ back: true }).wrapper.get('button').trigger('click')
  expect(back).toHaveBeenCalledOnce()
})
