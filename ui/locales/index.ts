import type { App } from 'vue'
import { createI18n } from 'vue-i18n'
import enUS from './en-US.json'
import { ensureLocaleStore, getDefaultLocale, isSupportedLocale, type Locale, SUPPORTED_LOCALES } from './localeStore'
import { type Bundle, deepMerge, isObject } from './merge'
import zhCN from './zh-CN.json'

const catalogue: Record<Locale, Bundle> = { 'zh-CN': zhCN, 'en-US': enUS }

const pluginBundles = import.meta.glob<Bundle>('../plugins/*/locales/*.json', { eager: true, import: 'default' })
for (const file of Object.keys(pluginBundles).sort()) {
  const locale = file.replace(/^.*\/|\.json$/g, '')
  const bundle = pluginBundles[file]
  if (isSupportedLocale(locale) && isObject(bundle)) deepMerge(catalogue[locale], bundle)
}

const fallbackLocale = getDefaultLocale()

export const i18n = createI18n({
  legacy: false,
  locale: fallbackLocale as string,
  fallbackLocale,
  messages: catalogue as Record<string, never>,
  /** Called for each language without a text for the key. The key is then shown instead. */
  missing: (locale, key) => console.error(`No text in ${locale}: ${key}`),
  fallbackWarn: false,
  // One text contains HTML; its view escapes the values.
  warnHtmlMessage: false,
})

/** Maps any locale to a supported one: "en_US", "EN-us" and "en-GB" to "en-US". */
export function resolveLocale(locale?: string | null): Locale {
  const wanted = (locale ?? '').replace('_', '-').toLowerCase()
  const exact = SUPPORTED_LOCALES.find((known) => known.toLowerCase() === wanted)
  if (exact) return exact
  const language = wanted.split('-')[0]
  return SUPPORTED_LOCALES.find((known) => known.split('-')[0] === language) ?? fallbackLocale
}

export function updateI18nLocale(locale: string): void {
  i18n.global.locale.value = resolveLocale(locale)
}

export function installI18n(app: App): typeof i18n {
  updateI18nLocale(ensureLocaleStore().locale)
  app.use(i18n)
  return i18n
}

/** Translates outside components. */
export const hookTranslate = (key: string, values: Record<string, unknown> = {}): string => i18n.global.t(key, values)

/** Returns true if the key has a text; for keys built from codes of the server. */
export const hasText = (key: string): boolean => (i18n.global as { te(key: string): boolean }).te(key)

export const getCurrentLocale = (): string => i18n.global.locale.value
