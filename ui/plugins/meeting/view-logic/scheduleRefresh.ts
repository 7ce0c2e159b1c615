import { type InjectionKey, inject } from 'vue'

type RegisterScheduleRefresh = (refresh: () => Promise<void>) => void

/** The schedule page registers its refresh function here. The layout calls it after a meeting was created. */
export const registerScheduleRefreshKey: InjectionKey<RegisterScheduleRefresh> = Symbol('registerScheduleRefresh')

export const useRegisterScheduleRefreshOptional = (): RegisterScheduleRefresh | undefined =>
  inject(registerScheduleRefreshKey, undefined)
