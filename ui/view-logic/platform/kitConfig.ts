import en from 'element-plus/es/locale/lang/en'
import zhCn from 'element-plus/es/locale/lang/zh-cn'
import { shallowReactive } from 'vue'
import { UI_KIT_OVERLAY_Z_INDEX } from '@/constants/stacking'
import { ensureLocaleStore } from '@/locales/localeStore'

/** Element Plus settings, shared by the page and the applications of `mountModalApp`: same language, common z-index. */
export const kitConfig = shallowReactive({
  zIndex: UI_KIT_OVERLAY_Z_INDEX,
  get locale() {
    return ensureLocaleStore().locale === 'en-US' ? en : zhCn
  },
})
