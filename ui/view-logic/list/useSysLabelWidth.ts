import { computed } from 'vue'
import { useLocaleStore } from '@/locales/localeStore'

/** English labels need more room than Chinese ones. */
export function useSysLabelWidth({ zhWidth = '140px', enWidth = '220px' } = {}) {
  const localeStore = useLocaleStore()
  return { labelWidth: computed(() => (localeStore.locale === 'en-US' ? enWidth : zhWidth)) }
}
