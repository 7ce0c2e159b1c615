import { mount } from '@vue/test-utils'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { messageError, messageSuccess, messageWarning } from '@/constants/toasts'
import { i18n, updateI18nLocale } from '@/locales'
import { store } from '@/locales/localeStore'
import { StorageService } from '@/utils/storage'
import { ThemeUtils } from '@/utils/ThemeUtils'
import { useThemeSettings } from './useThemeSettings'

vi.mock('@/constants/toasts')

const root = document.documentElement
const shown = (name: string): string => root.style.getPropertyValue(`--${name}`)

beforeEach(() => {
  localStorage.clear()
  root.removeAttribute('style')
  updateI18nLocale('en-US')
  vi.useFakeTimers()
  for (const level of ['log', 'warn'] as const) vi.spyOn(console, level).mockReturnValue()
  ThemeUtils.initTheme()
})
afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
  vi.clearAllMocks()
})

function open() {
  let theme: ReturnType<typeof useThemeSettings> | undefined
  const Page = {
    setup() {
      theme = useThemeSettings()
      return () => null
    },
  }
  const page = mount(Page, { global: { plugins: [store, i18n] } })
  if (!theme) throw new Error('The page has no logic.')
  return { page, ...theme }
}

test('mode and preset apply at once, and the colour fields follow', () => {
  const { currentTheme, currentDarkTheme, customColors, isDarkMode, setTheme, applyDarkTheme } = open()
  setTheme('theme-dark')
  expect([currentTheme.value, isDarkMode.value, shown('color-main')]).toEqual(['theme-dark', true, '#A78BFA'])
  vi.advanceTimersByTime(200)
  expect(messageSuccess).toHaveBeenLastCalledWith('Switched to Dark Mode')

  applyDarkTheme('green')
  expect([currentDarkTheme.value, shown('color-main'), customColors.main]).toEqual(['green', '#22C55E', '#22C55E'])
  vi.advanceTimersByTime(200)
  expect(messageSuccess).toHaveBeenLastCalledWith('Dark theme set to Nature Green')
})

test('a failed write to storage is not reported as success', () => {
  const { setTheme, saveCustomTheme } = open()
  vi.spyOn(StorageService, 'write').mockReturnValue(false)
  setTheme('theme-dark')
  vi.advanceTimersByTime(200)
  expect(messageWarning).toHaveBeenCalledOnce()
  saveCustomTheme()
  expect(messageError).toHaveBeenCalledOnce()
  expect(messageSuccess).not.toHaveBeenCalled()
})

test('a custom colour applies at once, is stored on save and cleared by a reset', () => {
  const { page, updateCustomColor, saveCustomTheme, resetToDefault } = open()
  updateCustomColor('color-main', '#123456')
  updateCustomColor('color-main', null)
  expect([shown('color-main'), shown('el-color-primary')]).toEqual(['#123456', '#7C3AED'])
  saveCustomTheme()
  expect(shown('el-color-primary')).toBe('#123456')
  page.unmount()

  const { customColors, currentLightTheme } = open()
  expect(customColors.main).toBe('#123456')
  resetToDefault()
  expect([shown('color-main'), ThemeUtils.getCurrentLightTheme(), ThemeUtils.getCurrentDarkTheme()]).toEqual([
    '#2563EB',
    'default',
    'purple',
  ])
  expect(currentLightTheme.value).toBe('purple')
})

test('saved colours without a sidebar colour use the main colour for it', () => {
  localStorage.setItem(
    'custom-theme',
    '{"color-main":"#111111","color-light-main":"#222222","color-message-bg":"#333"}',
  )
  expect(open().customColors).toEqual({
    main: '#111111',
    lightMain: '#222222',
    messageBg: '#333',
    leftBarBg: '#111111',
  })
})
