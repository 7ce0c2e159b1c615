import type { ThemeColors, ThemeVariable } from './themePresets'

export type EffectiveTheme = 'dark' | 'light'

export const UI_KIT_STATUS_COLORS = {
  light: { success: '#16A34A', warning: '#D97706', danger: '#DC2626', info: '#64748B' },
  dark: { success: '#22C55E', warning: '#F59E0B', danger: '#EF4444', info: '#94A3B8' },
} as const

const WHITE_TEXT = '#ffffff'
const DARK_TEXT_FALLBACK = '#0F172A'
const DEFAULT_PRIMARY_LIGHT = '#2563EB'
const DEFAULT_PRIMARY_DARK = '#3B82F6'

/** The Element Plus variables that take the value of a theme variable. */
const FOLLOWERS: Partial<Record<ThemeVariable, readonly string[]>> = {
  'color-main': ['el-color-primary', 'el-color-primary-dark-2'],
  'color-light-main': [3, 5, 7, 8, 9].map((step) => `el-color-primary-light-${step}`),
  'color-white': ['el-bg-color', 'el-bg-color-overlay'],
  'color-box-bg': ['el-bg-color-page'],
  'color-dark': ['el-text-color-primary'],
  'color-default': ['el-text-color-regular', 'el-text-color-secondary'],
  'color-gray': ['el-border-color', 'el-border-color-dark', 'el-border-color-darker'],
  'color-light-gray': [
    'el-text-color-disabled',
    'el-border-color-light',
    'el-border-color-lighter',
    'el-border-color-extra-light',
  ],
}

/**
 * Derives the Element Plus variables from any subset of the theme variables. Element Plus has no variables for the text of
 * all buttons: `button-…` are our own and used in kit.css.
 */
export function buildUiKitVariables(colors: ThemeColors, theme: EffectiveTheme): Record<string, string> {
  const dark = theme === 'dark'
  const result: Record<string, string> = {}
  for (const [variable, followers = []] of Object.entries(FOLLOWERS)) {
    const value = colors[variable as ThemeVariable]
    if (value) for (const name of followers) result[name] = value
  }
  if (colors['color-default']) {
    // As faint as the required contrast allows.
    const [base, share] = dark ? ['#94A3B8', 85] : [colors['color-default'], 100]
    result['el-text-color-placeholder'] = `color-mix(in srgb, ${base} ${share}%, transparent)`
  }

  const status = UI_KIT_STATUS_COLORS[dark ? 'dark' : 'light']
  for (const [name, value] of Object.entries(status)) result[`el-color-${name}`] = value
  result['el-color-error'] = status.danger

  const plain = {
    primary: colors['color-main'] || (dark ? DEFAULT_PRIMARY_DARK : DEFAULT_PRIMARY_LIGHT),
    ...(dark ? { success: '#4ADE80', warning: '#FBBF24', danger: '#FCA5A5', info: '#94A3B8' } : status),
  }
  for (const [name, value] of Object.entries(plain)) result[`button-plain-${name}`] = value

  return {
    ...result,
    'el-color-white': WHITE_TEXT,
    'button-solid-text': WHITE_TEXT,
    'button-text': dark ? WHITE_TEXT : colors['color-dark'] || DARK_TEXT_FALLBACK,
    'button-plain-bg': 'transparent',
    'button-plain-hover-bg': 'rgba(0, 0, 0, 0.05)',
    'button-plain-active-bg': 'rgba(0, 0, 0, 0.1)',
  }
}
