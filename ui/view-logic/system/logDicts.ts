import { computed } from 'vue'
import { useI18n } from 'vue-i18n'

/** The name of a numeric code from the server. */
export interface DictOption {
  label: string
  value: number
  /** The colour of its tag. By default 0 is green, 1 is red and others are grey. */
  type?: 'success' | 'danger' | 'info'
}

/** Names of the numeric codes in the server's logs. */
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
