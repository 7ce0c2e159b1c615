import { createPinia, defineStore } from 'pinia'
import { computed, createApp, ref } from 'vue'
import { STORAGE_KEYS } from '@/constants/storageKeys'
import { persistence } from '@/utils/persistence'

export const SUPPORTED_LOCALES = ['zh-CN', 'en-US'] as const
export type Locale = (typeof SUPPORTED_LOCALES)[number]
export const DEFAULT_LOCALE: Locale = 'zh-CN'

export const isSupportedLocale = (value: unknown): value is Locale => SUPPORTED_LOCALES.includes(value as Locale)

/** The Pinia instance of the page, shared by all Vue applications on it. */
export const store = createPinia()
store.use(persistence)
// Pinia applies its plug-ins only after it was installed in an application, and stores are used before the main one
// exists.
createApp({}).use(store)

export const useLocaleStore = defineStore(
  'locale_store',
  () => {
    const currentLocale = ref<string>(DEFAULT_LOCALE)
    const setLocale = (value: string): void => {
      currentLocale.value = isSupportedLocale(value) ? value : DEFAULT_LOCALE
    }
    return {
      currentLocale,
      locale: computed(() => currentLocale.value),
      availableLocales: computed(() => SUPPORTED_LOCALES),
      setLocale,
      resetLocale: () => setLocale(DEFAULT_LOCALE),
    }
  },
  { persist: { key: STORAGE_KEYS.stores.locale, pick: ['currentLocale'] } },
)

/** The locale store, for use outside components. */
export const ensureLocaleStore = () => useLocaleStore(store)

export const getDefaultLocale = (): Locale => DEFAULT_LOCALE
