import { resolveShowTiqmail } from '@/config/sysConfig'
import { useSysConfigStore } from '@/store/sysConfigStore'

/** Where the server has no mail for its users, there is no way to it, and no word of it. */
export const isMailOffered = (): boolean => resolveShowTiqmail(useSysConfigStore().sysConfig)
