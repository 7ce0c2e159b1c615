export const THEME_VARIABLE_NAMES = [
  'color-main',
  'color-light-main',
  'color-white',
  'color-dark',
  'color-default',
  'color-gray',
  'color-light-gray',
  'color-box-bg',
  'color-message-bg',
  'color-left-bar-bg',
  'color-left-bar-icon',
  'color-left-bar-icon-hover',
  'color-left-bar-icon-active',
] as const

export type ThemeVariable = (typeof THEME_VARIABLE_NAMES)[number]
export type ThemeColors = Partial<Record<ThemeVariable, string>>

const sidebar = (bar: string, icon: string, hover: string, active: string): ThemeColors => ({
  'color-left-bar-bg': bar,
  'color-left-bar-icon': icon,
  'color-left-bar-icon-hover': hover,
  'color-left-bar-icon-active': active,
})

const lightNeutralSidebar = (main: string) => sidebar('#EEF2F8', '#5C6678', main, main)
const lightColoredSidebar = (main: string) =>
  sidebar(main, 'rgba(255, 255, 255, 0.72)', 'rgba(255, 255, 255, 0.92)', '#FFFFFF')
const darkSidebar = sidebar('#0B1120', 'rgba(255, 255, 255, 0.58)', 'rgba(255, 255, 255, 0.88)', '#FFFFFF')

const accents = (main: string, lightMain: string, message: string): ThemeColors => ({
  'color-main': main,
  'color-light-main': lightMain,
  'color-message-bg': message,
})

const buildLightPreset = (main: string, lightMain: string, message: string, coloredSidebar = true): ThemeColors => ({
  ...accents(main, lightMain, message),
  ...(coloredSidebar ? lightColoredSidebar(main) : lightNeutralSidebar(main)),
})

const buildDarkPreset = (main: string, lightMain: string, message: string): ThemeColors => ({
  ...accents(main, lightMain, message),
  ...darkSidebar,
})

export const DEFAULT_LIGHT_THEME_COLORS = buildLightPreset('#2563EB', '#5B8DEF', '#2563EB', false)
export const DEFAULT_DARK_THEME_COLORS = buildDarkPreset('#3B82F6', '#93C5FD', '#2563EB')

export const LIGHT_PRESET_THEMES: Record<string, ThemeColors> = {
  default: DEFAULT_LIGHT_THEME_COLORS,
  blue: buildLightPreset('#1565E0', '#4D9AFF', '#1565E0'),
  green: buildLightPreset('#16A34A', '#4ADE80', '#15803D'),
  purple: buildLightPreset('#7C3AED', '#A78BFA', '#6D28D9'),
  orange: buildLightPreset('#EA580C', '#FB923C', '#C2410C'),
  red: buildLightPreset('#DC2626', '#F87171', '#B91C1C'),
}

export const DARK_PRESET_THEMES: Record<string, ThemeColors> = {
  default: DEFAULT_DARK_THEME_COLORS,
  blue: buildDarkPreset('#60A5FA', '#BFDBFE', '#3B82F6'),
  green: buildDarkPreset('#22C55E', '#86EFAC', '#16A34A'),
  purple: buildDarkPreset('#A78BFA', '#C4B5FD', '#7C3AED'),
  orange: buildDarkPreset('#FB923C', '#FDBA74', '#EA580C'),
  red: buildDarkPreset('#F87171', '#FCA5A5', '#DC2626'),
}

/** The older name of the light presets. */
export const PRESET_THEMES = LIGHT_PRESET_THEMES

export const DEFAULT_LIGHT_THEME_NAME = 'purple'
export const DEFAULT_DARK_THEME_NAME = 'purple'
export const DEFAULT_PRESET_THEME_NAME = 'purple'

/** Names come from storage and imported files: "constructor" must not find an inherited property. */
export const findPreset = (table: Record<string, ThemeColors>, name: string): ThemeColors | undefined =>
  Object.hasOwn(table, name) ? table[name] : undefined

export const getAvailableThemeNames = (): string[] => Object.keys(PRESET_THEMES)
