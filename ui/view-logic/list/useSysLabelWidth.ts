import { computed } from 'vue'
import { useLocaleStore } from '@/locales/localeStore'
import { useNarrowLayout } from '@/view-logic/platform/useNarrowLayout'

/** English labels need more room than Chinese ones. In a narrow window labels are above their fields. */
export function useSysLabelWidth({ zhWidth = '140px', enWidth = '220px', side = 'left' as 'left' | 'right' } = {}) {
  const localeStore = useLocaleStore()
  const { isNarrow } = useNarrowLayout()
  return {
    labelWidth: computed(() => (localeStore.locale === 'en-US' ? enWidth : zhWidth)),
    labelPosition: computed(() => (isNarrow.value ? 'top' : side)),
  }
}
