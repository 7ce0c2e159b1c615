import { useEventListener } from '@vueuse/core'
import { computed, onScopeDispose, reactive, ref } from 'vue'
import { useI18n } from 'vue-i18n'
import { STORAGE_KEYS } from '@/constants/storageKeys'
import { messageError, messageSuccess, messageWarning } from '@/constants/toasts'
import { StorageService } from '@/utils/storage'
import { ThemeMode, ThemeUtils } from '@/utils/ThemeUtils'
import { findPreset, type ThemeColors } from '@/utils/theme/themePresets'

const CHECK_DELAY_MS = 200

/** The colours that the user can change. */
export const CUSTOM_COLORS = [
  { field: 'main', variable: 'color-main' },
  { field: 'lightMain', variable: 'color-light-main' },
  { field: 'messageBg', variable: 'color-message-bg' },
  { field: 'leftBarBg', variable: 'color-left-bar-bg' },
] as const
export type CustomColors = Record<(typeof CUSTOM_COLORS)[number]['field'], string>
export type CustomVariable = (typeof CUSTOM_COLORS)[number]['variable']

export interface ThemeModeOption {
  value: ThemeMode
  label: string
  description: string
  preview: 'light' | 'dark' | 'system'
}

/** The light and the dark theme have separate presets. */
const PRESETS = {
  light: {
    table: ThemeUtils.LIGHT_PRESET_THEMES,
    read: ThemeUtils.getCurrentLightTheme,
    choose: (name: string) => ThemeUtils.setLightTheme(name),
    apply: (name: string) => ThemeUtils.applyLightPresetTheme(name),
    success: 'sys.theme.messages.setLightSuccess',
    warning: 'sys.theme.messages.lightWarn',
  },
  dark: {
    table: ThemeUtils.DARK_PRESET_THEMES,
    read: ThemeUtils.getCurrentDarkTheme,
    choose: (name: string) => ThemeUtils.setDarkTheme(name),
    apply: (name: string) => ThemeUtils.applyDarkPresetTheme(name),
    success: 'sys.theme.messages.setDarkSuccess',
    warning: 'sys.theme.messages.darkWarn',
  },
} as const

/** The colour mode, presets and custom colours. Every change applies at once. */
export function useThemeSettings() {
  const { t, te } = useI18n()
  const currentTheme = ref(ThemeUtils.getCurrentTheme())
  const presets = { light: ref(PRESETS.light.read()), dark: ref(PRESETS.dark.read()) }
  const systemPrefersDark = ref(ThemeUtils.isSystemDarkMode())
  const customColors = reactive<CustomColors>({ main: '', lightMain: '', messageBg: '', leftBarBg: '' })

  const themeModes = computed(() =>
    [
      { value: ThemeMode.LIGHT, preview: 'light' as const },
      { value: ThemeMode.DARK, preview: 'dark' as const },
      { value: ThemeMode.SYSTEM, preview: 'system' as const },
    ].map(
      (mode): ThemeModeOption => ({
        ...mode,
        label: t(`sys.theme.modes.${mode.preview}.label`),
        description: t(`sys.theme.modes.${mode.preview}.description`),
      }),
    ),
  )
  const isDarkMode = computed(() =>
    currentTheme.value === ThemeMode.SYSTEM ? systemPrefersDark.value : currentTheme.value === ThemeMode.DARK,
  )

  /** Falls back to the preset's id. */
  const getThemeName = (name: string): string => {
    const key = `sys.theme.presets.${name}`
    return te(key) ? t(key) : name
  }

  function fillCustomColors(colors: ThemeColors = {}): void {
    for (const { field, variable } of CUSTOM_COLORS) customColors[field] = colors[variable] ?? customColors[field]
  }

  function updateCustomColorsForCurrentMode(): void {
    const { table, read } = PRESETS[ThemeUtils.getEffectiveTheme()]
    fillCustomColors(findPreset(table, read()))
  }

  function readCurrentTheme(): void {
    currentTheme.value = ThemeUtils.getCurrentTheme()
    presets.light.value = PRESETS.light.read()
    presets.dark.value = PRESETS.dark.read()
    systemPrefersDark.value = ThemeUtils.isSystemDarkMode()
    updateCustomColorsForCurrentMode()
  }

  /** Writes to storage fail silently: read the value back to see if it was saved. */
  function reportStored(wanted: string, read: () => string, success: string, warning: string): void {
    setTimeout(() => {
      const kept = read()
      if (kept === wanted) {
        messageSuccess(success)
        return
      }
      console.warn(t(warning), wanted, kept)
      ThemeUtils.forceRefreshTheme()
      messageWarning(t('sys.theme.messages.forceRefresh'))
    }, CHECK_DELAY_MS)
  }

  function setTheme(mode: ThemeMode): void {
    try {
      currentTheme.value = mode
      ThemeUtils.setTheme(mode)
      updateCustomColorsForCurrentMode()
      const label = themeModes.value.find(({ value }) => value === mode)?.label
      const success = t('sys.theme.messages.switchSuccess', { mode: label })
      reportStored(mode, () => ThemeUtils.getCurrentTheme(), success, 'sys.theme.messages.switchWarn')
    } catch (error) {
      console.error('Failed to switch theme model:', error)
      messageError(t('sys.theme.messages.switchFailed'))
    }
  }

  function choosePreset(theme: keyof typeof PRESETS, name: string): void {
    const { table, read, choose, success, warning } = PRESETS[theme]
    try {
      presets[theme].value = name
      choose(name)
      fillCustomColors(findPreset(table, name))
      reportStored(name, read, t(success, { theme: getThemeName(name) }), warning)
    } catch (error) {
      console.error(`Failed to apply ${theme} theme:`, error)
      messageError(t('sys.theme.messages.applyFailed'))
    }
  }

  /** Previews the colour. Colours derived from it change when the user saves. */
  function updateCustomColor(variable: CustomVariable, color: string | null): void {
    if (!color) return
    fillCustomColors({ [variable]: color })
    ThemeUtils.setCSSVariable(variable, color)
  }

  function saveCustomTheme(): void {
    const colors: ThemeColors = Object.fromEntries(
      CUSTOM_COLORS.map(({ field, variable }) => [variable, customColors[field]]),
    )
    const text = JSON.stringify(colors)
    ThemeUtils.setCSSVariables(colors)
    StorageService.writeLocal(STORAGE_KEYS.theme.custom, text)
    if (StorageService.readLocal(STORAGE_KEYS.theme.custom) === text)
      messageSuccess(t('sys.theme.custom.messages.save'))
    else messageError(t('sys.theme.messages.applyFailed'))
  }

  /** Resets the current mode only, and keeps the saved colours. */
  function resetToDefault(): void {
    const theme = ThemeUtils.getEffectiveTheme()
    const name = 'default'
    presets[theme].value = name
    PRESETS[theme].apply(name)
    StorageService.writeLocal(STORAGE_KEYS.theme.preset, name)
    fillCustomColors(findPreset(PRESETS[theme].table, name))
    messageSuccess(t('sys.theme.custom.messages.reset'))
  }

  updateCustomColorsForCurrentMode()
  const saved = ThemeUtils.loadCustomTheme()
  // Older versions saved no sidebar colour: use the main colour.
  if (saved) fillCustomColors({ 'color-left-bar-bg': saved['color-main'], ...saved })

  useEventListener(window, 'theme-changed', readCurrentTheme)
  onScopeDispose(
    ThemeUtils.watchSystemTheme((dark) => {
      systemPrefersDark.value = dark
    }),
  )

  return {
    currentTheme,
    currentLightTheme: presets.light,
    currentDarkTheme: presets.dark,
    systemPrefersDark,
    customColors,
    themeModes,
    LIGHT_PRESET_THEMES: PRESETS.light.table,
    DARK_PRESET_THEMES: PRESETS.dark.table,
    isLightMode: computed(() => !isDarkMode.value),
    isDarkMode,
    setTheme,
    applyLightTheme: (name: string): void => choosePreset('light', name),
    applyDarkTheme: (name: string): void => choosePreset('dark', name),
    updateCustomColor,
    resetToDefault,
    saveCustomTheme,
    getThemeName,
  }
}
