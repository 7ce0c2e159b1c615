import en from 'element-plus/es/locale/lang/en'
import zhCn from 'element-plus/es/locale/lang/zh-cn'
import { shallowReactive } from 'vue'
import { UI_KIT_OVERLAY_Z_INDEX } from '@/constants/stacking'
import { ensureLocaleStore } from '@/locales/localeStore'

/** One configuration of the kit for everything on the page, so that what opens apart speaks and stacks like the rest. */
export const kitConfig = shallowReactive({
  zIndex: UI_KIT_OVERLAY_Z_INDEX,
  get locale() {
    return ensureLocaleStore().locale === 'en-US' ? en : zhCn
  },
})
