import { computed } from 'vue'
import { useI18n } from 'vue-i18n'

/** What a number of the server stands for. */
export interface DictOption {
  label: string
  value: number
  /** How its tag looks; else 0 is good, 1 is bad, and all others are neither. */
  type?: 'success' | 'danger' | 'info'
}

/** The numbers in the server's logs, by name. */
export function useLogDicts() {
  const { t } = useI18n()
  const dict = (root: string, ...names: string[]) =>
    computed(() => names.map((name, value): DictOption => ({ value, label: t(`sys.log.${root}.${name}`) })))

  return {
    statusOptions: dict('login.filters.status.options', 'normal', 'abnormal'),
    operTypeOptions: dict('login.operTypes', 'login', 'register', 'changePassword', 'logout', 'qrcodeLogin'),
    businessTypeOptions: dict('oper.businessTypes', 'other', 'create', 'update', 'delete'),
  }
}
