import { computed, reactive, ref } from 'vue'
import { AuthApi } from '@/api/AuthApi'
import { messageSuccess } from '@/constants/toasts'
import { hookTranslate } from '@/locales'
import { useLocaleStore } from '@/locales/localeStore'
import { useSysConfigStore } from '@/store/sysConfigStore'

export interface LoginSettings {
  host: string
  locale: string
}

/** The server address and language, chosen on the sign-in page. */
export function useLoginSettings({
  getLocaleLabel,
  onServerChange,
  onSaved,
}: {
  getLocaleLabel: (locale: string) => string
  onServerChange: () => void
  onSaved: () => Promise<void>
}) {
  const localeStore = useLocaleStore()
  const isSettingsVisible = ref(false)
  const settings = reactive<LoginSettings>({ host: '', locale: '' })
  const localeOptions = computed(() =>
    localeStore.availableLocales.map((value) => ({ value, label: getLocaleLabel(value) })),
  )

  function openSettingsDialog(): void {
    Object.assign(settings, { host: AuthApi.getIp(), locale: localeStore.locale })
    isSettingsVisible.value = true
  }

  async function saveSettings(chosen: LoginSettings): Promise<void> {
    Object.assign(settings, chosen)
    if (chosen.host !== AuthApi.getIp()) {
      onServerChange()
      useSysConfigStore().forget()
      AuthApi.resetSessionState()
    }
    AuthApi.setIp(chosen.host)
    localeStore.setLocale(chosen.locale)
    isSettingsVisible.value = false
    await onSaved()
    messageSuccess(hookTranslate('login.messages.settingsSaved'))
  }

  return { isSettingsVisible, settings, localeOptions, openSettingsDialog, saveSettings }
}
