import { resolveShowTiqmail } from '@/config/sysConfig'
import { useSysConfigStore } from '@/store/sysConfigStore'

/** False if the server has mail switched off: the client then shows neither the entry nor notifications. */
export const isMailEnabled = (): boolean => resolveShowTiqmail(useSysConfigStore().sysConfig)
