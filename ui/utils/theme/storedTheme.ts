import { STORAGE_KEYS } from '@/constants/storageKeys'
import { StorageService } from '@/utils/storage'
import {
  DARK_PRESET_THEMES,
  DEFAULT_DARK_THEME_NAME,
  DEFAULT_LIGHT_THEME_NAME,
  DEFAULT_PRESET_THEME_NAME,
  findPreset,
  LIGHT_PRESET_THEMES,
  PRESET_THEMES,
  type ThemeColors,
} from './themePresets'

const KEYS = STORAGE_KEYS.theme

/** Applies colours to the page. */
type SetColors = (colors: ThemeColors) => void

export interface ThemeConfig {
  mode: string
  preset: string
  custom: ThemeColors | null
  timestamp: number
}

export const getCurrentLightThemeName = () => StorageService.readLocal(KEYS.lightPreset) || DEFAULT_LIGHT_THEME_NAME
export const getCurrentDarkThemeName = () => StorageService.readLocal(KEYS.darkPreset) || DEFAULT_DARK_THEME_NAME
export const getCurrentPresetThemeName = () => StorageService.readLocal(KEYS.preset) || DEFAULT_PRESET_THEME_NAME

/** Stores the default names at the first start. */
export function storeDefaultNames(): void {
  StorageService.writeLocal(KEYS.lightPreset, getCurrentLightThemeName())
  StorageService.writeLocal(KEYS.darkPreset, getCurrentDarkThemeName())
  StorageService.writeLocal(KEYS.preset, getCurrentPresetThemeName())
}

export function applyStoredLightTheme(name: string, setColors: SetColors): void {
  const colors = findPreset(LIGHT_PRESET_THEMES, name)
  if (!colors) return
  setColors(colors)
  StorageService.writeLocal(KEYS.lightPreset, name)
  console.log('[ThemeUtils] Applied light theme:', name, colors)
}

export function applyStoredDarkTheme(name: string, setColors: SetColors): void {
  const colors = findPreset(DARK_PRESET_THEMES, name)
  if (!colors) return
  setColors(colors)
  StorageService.writeLocal(KEYS.darkPreset, name)
  console.log('[ThemeUtils] Applied dark theme:', name, colors)
}

export function applyStoredPresetTheme(name: string, dark: boolean, setColors: SetColors): void {
  const colors = findPreset(PRESET_THEMES, name)
  if (!colors) return
  setColors(colors)
  StorageService.writeLocal(KEYS.preset, name)
  StorageService.writeLocal(dark ? KEYS.darkPreset : KEYS.lightPreset, name)
}

export function saveCustomThemeConfig(colors: ThemeColors, setColors: SetColors): void {
  setColors(colors)
  StorageService.writeLocal(KEYS.custom, JSON.stringify(colors))
  StorageService.writeLocal(KEYS.preset, 'custom')
}

export const loadCustomThemeConfig = () => StorageService.readJson('local', KEYS.custom) as ThemeColors | null

export function resetStoredTheme(applyPreset: (name: string) => void): void {
  applyPreset('default')
  StorageService.removeLocal(KEYS.custom)
}

export function exportThemeConfig(mode: string): string {
  const config: ThemeConfig = {
    mode,
    preset: getCurrentPresetThemeName(),
    custom: loadCustomThemeConfig(),
    timestamp: Date.now(),
  }
  return JSON.stringify(config, null, 2)
}

interface ImportTarget {
  setMode: (mode: string) => void
  applyPreset: (name: string) => void
  saveCustom: SetColors
}

export function importThemeConfig(text: string, { setMode, applyPreset, saveCustom }: ImportTarget): boolean {
  try {
    const { mode, preset, custom } = JSON.parse(text) as Partial<ThemeConfig>
    if (mode) setMode(mode)
    if (preset && preset !== 'custom') applyPreset(preset)
    if (custom) saveCustom(custom)
    return true
  } catch (error) {
    console.error('导入主题失败:', error)
    return false
  }
}
