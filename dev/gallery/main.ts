import '@/assets/styles/theme.css'
import '@/assets/styles/base.css'
import { ElConfigProvider } from 'element-plus'
import { createApp, h, watch } from 'vue'
import { createMemoryHistory, createRouter } from 'vue-router'
import { installI18n, updateI18nLocale } from '@/locales'
import { ensureLocaleStore, store } from '@/locales/localeStore'
import { ThemeMode, ThemeUtils } from '@/utils/ThemeUtils'
import { kitConfig } from '@/view-logic/platform/kitConfig'
import { setModalWindowControl } from '@/view-logic/platform/mountModalApp'
import { windowControlKey } from '@/view-logic/platform/windowControl'
import Composer from './Composer.vue'
import Gallery from './Gallery.vue'
import Messages from './Messages.vue'
import Pickers from './Pickers.vue'
import { sampleWindowControl } from './samples'

// Options in the URL, for screenshots: ?page=messages&theme=theme-dark&locale=en-US
const wanted = new URLSearchParams(location.search)
const mode = Object.values(ThemeMode).find((value) => value === wanted.get('theme'))
const locale = wanted.get('locale')

ThemeUtils.initTheme()
if (mode) ThemeUtils.setTheme(mode)
const localeStore = ensureLocaleStore()
if (locale) localeStore.setLocale(locale)

const page = { messages: Messages, composer: Composer, pickers: Pickers }[wanted.get('page') ?? ''] ?? Gallery

const app = createApp(() => h(ElConfigProvider, kitConfig, () => h(page)))
app.use(store)
installI18n(app)
watch(() => localeStore.locale, updateI18nLocale)
app.provide(windowControlKey, sampleWindowControl)
setModalWindowControl(sampleWindowControl)
app.use(createRouter({ history: createMemoryHistory(), routes: [{ path: '/:any(.*)*', component: page }] }))
app.mount('#t-iq-app')
