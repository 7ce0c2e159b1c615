import { type InjectionKey, inject } from 'vue'

type RegisterScheduleRefresh = (refresh: () => Promise<void>) => void

/** How the schedule tells the section around it what to call when a meeting was made there. */
export const registerScheduleRefreshKey: InjectionKey<RegisterScheduleRefresh> = Symbol('registerScheduleRefresh')

export const useRegisterScheduleRefreshOptional = (): RegisterScheduleRefresh | undefined =>
  inject(registerScheduleRefreshKey, undefined)
