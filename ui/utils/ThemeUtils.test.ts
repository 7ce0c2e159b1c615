import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { ThemeChange } from './ThemeUtils'

const root = document.documentElement
let systemIsDark: boolean
let systemListeners: Set<() => void>
let changes: ThemeChange[]
let ThemeUtils: typeof import('./ThemeUtils').ThemeUtils

const changeSystem = (dark: boolean): void => {
  systemIsDark = dark
  for (const listener of systemListeners) listener()
}
const record = (event: Event): void => void changes.push((event as CustomEvent<ThemeChange>).detail)
const inline = (name: string): string => root.style.getPropertyValue(`--${name}`)

beforeEach(async () => {
  localStorage.clear()
  root.removeAttribute('class')
  root.removeAttribute('style')
  systemIsDark = false
  systemListeners = new Set()
  changes = []
  vi.spyOn(console, 'log').mockReturnValue()
  vi.stubGlobal('matchMedia', () => ({
    matches: systemIsDark,
    addEventListener: (_: string, listener: (event: { matches: boolean }) => void) =>
      systemListeners.add(() => listener({ matches: systemIsDark })),
  }))
  window.addEventListener('theme-changed', record)
  vi.resetModules()
  // Colours are read once more a moment later, when the page of a test may be gone.
  vi.useFakeTimers()
  ;({ ThemeUtils } = await import('./ThemeUtils'))
})
afterEach(() => {
  window.removeEventListener('theme-changed', record)
  vi.unstubAllGlobals()
  vi.useRealTimers()
})

test('the default mode follows the system and its changes', () => {
  systemIsDark = true
  ThemeUtils.initTheme()
  ThemeUtils.initTheme()
  expect(root.className.split(' ').sort()).toEqual(['dark', 'theme-dark'])
  expect(inline('color-main')).toBe('#A78BFA')
  expect({ ...localStorage }).toEqual({
    'current-light-theme': 'purple',
    'current-dark-theme': 'purple',
    'current-preset-theme': 'purple',
  })

  changes = []
  changeSystem(false)
  expect(root.className).toBe('theme-light')
  expect(changes).toEqual([{ theme: 'system' }])

  ThemeUtils.setTheme('theme-light')
  changeSystem(true)
  expect(root.className).toBe('theme-light')
})

test('a preset for the other mode is applied when the mode changes', () => {
  ThemeUtils.setTheme('theme-light')
  changes = []
  ThemeUtils.setDarkTheme('green')
  expect(inline('color-main')).toBe('#7C3AED')
  expect(changes).toEqual([])

  ThemeUtils.setTheme('theme-dark')
  expect(inline('color-main')).toBe('#22C55E')
  expect(inline('el-color-primary')).toBe('#22C55E')
  expect(inline('el-color-danger')).toBe('#EF4444')
  expect(inline('button-plain-danger')).toBe('#FCA5A5')
})

test('unknown stored modes and presets are ignored', () => {
  localStorage.setItem('t-iq-theme', 'sepia')
  localStorage.setItem('current-light-theme', 'constructor')
  ThemeUtils.initTheme()
  expect(ThemeUtils.getCurrentTheme()).toBe('system')
  expect(root.className).toBe('theme-light')
  expect(inline('color-main')).toBe('')
})

test('an exported theme comes back with its custom colours', () => {
  ThemeUtils.setTheme('theme-dark')
  ThemeUtils.saveCustomTheme({ 'color-main': '#123456' })
  const exported = ThemeUtils.exportTheme()
  expect(Object.keys(JSON.parse(exported))).toEqual(['mode', 'preset', 'custom', 'timestamp'])

  ThemeUtils.resetTheme()
  ThemeUtils.setTheme('theme-light')
  expect(ThemeUtils.loadCustomTheme()).toBeNull()

  expect(ThemeUtils.importTheme(exported)).toBe(true)
  expect(root.classList.contains('dark')).toBe(true)
  expect(inline('el-color-primary')).toBe('#123456')
  expect(ThemeUtils.getCurrentPresetTheme()).toBe('custom')
})

test('an invalid theme file changes nothing', () => {
  ThemeUtils.initTheme()
  const before = [root.className, root.style.cssText, { ...localStorage }]
  vi.spyOn(console, 'error').mockReturnValue()
  expect(ThemeUtils.importTheme('no theme')).toBe(false)
  expect(ThemeUtils.importTheme('{"mode":"sepia","preset":"nobody"}')).toBe(true)
  expect([root.className, root.style.cssText, { ...localStorage }]).toEqual(before)
})
