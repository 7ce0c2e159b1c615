import { STORAGE_KEYS } from '@/constants/storageKeys'
import { StorageService } from '@/utils/storage'
import { buildUiKitVariables, type EffectiveTheme } from './theme/kitVariables'
import * as stored from './theme/storedTheme'
import {
  DARK_PRESET_THEMES,
  getAvailableThemeNames,
  LIGHT_PRESET_THEMES,
  PRESET_THEMES,
  THEME_VARIABLE_NAMES,
  type ThemeColors,
} from './theme/themePresets'

/** The values of LIGHT and DARK are also the classes of the root element. */
export const ThemeMode = { LIGHT: 'theme-light', DARK: 'theme-dark', SYSTEM: 'system' } as const
export type ThemeMode = (typeof ThemeMode)[keyof typeof ThemeMode]

const isThemeMode = (value: unknown): value is ThemeMode => Object.values(ThemeMode).includes(value as ThemeMode)

export interface ThemeChange {
  theme: ThemeMode
  forceRefresh?: true
  lightTheme?: string
  darkTheme?: string
}

// Absent where the page runs without a browser's media queries.
const darkSchemeQuery = () => globalThis.matchMedia?.('(prefers-color-scheme: dark)')

/** A style sheet may still be loading when the mode changes: read its variables again after this delay. */
const SETTLE_MS = 100

export class ThemeUtils {
  static readonly LIGHT_PRESET_THEMES = LIGHT_PRESET_THEMES
  static readonly DARK_PRESET_THEMES = DARK_PRESET_THEMES
  static readonly PRESET_THEMES = PRESET_THEMES

  private static systemThemeCleanup: (() => void) | undefined

  static emitThemeChanged(detail: ThemeChange): void {
    window.dispatchEvent(new CustomEvent('theme-changed', { detail }))
  }

  // Mode

  static getCurrentTheme(): ThemeMode {
    const mode = StorageService.readLocal(STORAGE_KEYS.theme.mode)
    return isThemeMode(mode) ? mode : ThemeMode.SYSTEM
  }

  static setTheme(mode: ThemeMode): void {
    const { classList } = document.documentElement
    classList.remove(ThemeMode.LIGHT, ThemeMode.DARK, 'dark')
    if (mode === ThemeMode.SYSTEM) StorageService.removeLocal(STORAGE_KEYS.theme.mode)
    else StorageService.writeLocal(STORAGE_KEYS.theme.mode, mode)
    const dark = mode === ThemeMode.SYSTEM ? this.isSystemDarkMode() : mode === ThemeMode.DARK
    classList.add(dark ? ThemeMode.DARK : ThemeMode.LIGHT)
    this.applyUiKitTheme(dark)
    this.applyThemeForMode(dark)
    this.emitThemeChanged({ theme: mode })
  }

  static toggleTheme(): void {
    this.setTheme(this.getCurrentTheme() === ThemeMode.LIGHT ? ThemeMode.DARK : ThemeMode.LIGHT)
  }

  static isSystemDarkMode = (): boolean => darkSchemeQuery()?.matches ?? false

  static getSystemThemePreference = (): EffectiveTheme => (this.isSystemDarkMode() ? 'dark' : 'light')

  static getEffectiveTheme(): EffectiveTheme {
    const mode = this.getCurrentTheme()
    if (mode === ThemeMode.SYSTEM) return this.getSystemThemePreference()
    return mode === ThemeMode.DARK ? 'dark' : 'light'
  }

  static applyUiKitTheme(dark: boolean): void {
    document.documentElement.classList.toggle('dark', dark)
  }

  static watchSystemTheme(onChange: (dark: boolean) => void): () => void {
    const query = darkSchemeQuery()
    if (!query) return () => {}
    const listener = ({ matches }: MediaQueryListEvent): void => onChange(matches)
    query.addEventListener('change', listener)
    return () => query.removeEventListener('change', listener)
  }

  static initTheme(): void {
    this.initDefaultThemes()
    // Remove the root font size that earlier versions stored: every length in rem depends on it.
    document.documentElement.style.fontSize = ''
    StorageService.removeLocal('font-size')
    this.setTheme(this.getCurrentTheme())
    this.systemThemeCleanup ??= this.watchSystemTheme(() => {
      if (this.getCurrentTheme() === ThemeMode.SYSTEM) this.setTheme(ThemeMode.SYSTEM)
    })
  }

  static initDefaultThemes = stored.storeDefaultNames

  // Colours on the page

  static getCSSVariable(name: string, element: Element = document.documentElement): string {
    return getComputedStyle(element).getPropertyValue(`--${name}`).trim()
  }

  static setCSSVariable(name: string, value: string, element: unknown = document.documentElement): void {
    if (element instanceof HTMLElement) element.style.setProperty(`--${name}`, value)
  }

  static setCSSVariables(colors: ThemeColors, element: unknown = document.documentElement): void {
    for (const [name, value] of Object.entries(colors)) this.setCSSVariable(name, value, element)
    this.updateUiKitVariables(colors, element)
  }

  static updateUiKitVariables(colors: ThemeColors, element: unknown = document.documentElement): void {
    for (const [name, value] of Object.entries(buildUiKitVariables(colors, this.getEffectiveTheme())))
      this.setCSSVariable(name, value, element)
  }

  static getCurrentThemeVariables(): ThemeColors {
    const colors: ThemeColors = {}
    for (const name of THEME_VARIABLE_NAMES) {
      const value = this.getCSSVariable(name)
      if (value) colors[name] = value
    }
    return colors
  }

  static applyThemeForMode(dark: boolean): void {
    if (dark) this.applyDarkPresetTheme(this.getCurrentDarkTheme())
    else this.applyLightPresetTheme(this.getCurrentLightTheme())
    this.updateUiKitVariables(this.getCurrentThemeVariables())
    setTimeout(() => {
      this.updateUiKitVariables(this.getCurrentThemeVariables())
      console.log('[ThemeUtils] Theme model applied:', this.getEffectiveTheme())
    }, SETTLE_MS)
  }

  static forceRefreshTheme(): void {
    this.applyThemeForMode(this.getEffectiveTheme() === 'dark')
    this.emitThemeChanged({ theme: this.getCurrentTheme(), forceRefresh: true })
  }

  // Presets

  static getCurrentLightTheme = stored.getCurrentLightThemeName
  static getCurrentDarkTheme = stored.getCurrentDarkThemeName
  static getCurrentPresetTheme = stored.getCurrentPresetThemeName
  static getAvailableThemes = getAvailableThemeNames

  static setLightTheme(name: string): void {
    StorageService.writeLocal(STORAGE_KEYS.theme.lightPreset, name)
    if (this.getEffectiveTheme() !== 'light') {
      console.log('[ThemeUtils] Skipping light theme apply because current model is not light')
      return
    }
    this.applyLightPresetTheme(name)
    this.emitThemeChanged({ theme: this.getCurrentTheme(), lightTheme: name })
  }

  static setDarkTheme(name: string): void {
    StorageService.writeLocal(STORAGE_KEYS.theme.darkPreset, name)
    if (this.getEffectiveTheme() !== 'dark') {
      console.log('[ThemeUtils] Skipping dark theme apply because current model is not dark')
      return
    }
    this.applyDarkPresetTheme(name)
    this.emitThemeChanged({ theme: this.getCurrentTheme(), darkTheme: name })
  }

  static applyLightPresetTheme(name: string): void {
    stored.applyStoredLightTheme(name, (colors) => this.setCSSVariables(colors))
  }

  static applyDarkPresetTheme(name: string): void {
    stored.applyStoredDarkTheme(name, (colors) => this.setCSSVariables(colors))
  }

  /** Applies the light colours of a preset in either mode, as older versions did. */
  static applyPresetTheme(name: string): void {
    const dark = this.getEffectiveTheme() === 'dark'
    stored.applyStoredPresetTheme(name, dark, (colors) => this.setCSSVariables(colors))
  }

  // Custom colours and transfer

  static saveCustomTheme(colors: ThemeColors): void {
    stored.saveCustomThemeConfig(colors, (set) => this.setCSSVariables(set))
  }

  static loadCustomTheme = stored.loadCustomThemeConfig

  static resetTheme(): void {
    stored.resetStoredTheme((name) => this.applyPresetTheme(name))
  }

  static exportTheme = (): string => stored.exportThemeConfig(this.getCurrentTheme())

  static importTheme(text: string): boolean {
    return stored.importThemeConfig(text, {
      // The file may contain an unknown mode: keep the current one.
      setMode: (mode) => isThemeMode(mode) && this.setTheme(mode),
      applyPreset: (name) => this.applyPresetTheme(name),
      saveCustom: (colors) => this.saveCustomTheme(colors),
    })
  }
}
