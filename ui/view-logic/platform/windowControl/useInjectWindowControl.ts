import { type InjectionKey, inject } from 'vue'
import type { IWindowControl } from './IWindowControl'

export const windowControlKey: InjectionKey<IWindowControl> = Symbol('windowControl')

/** Returns undefined in an application without a window control. */
export const useInjectWindowControlOptional = (): IWindowControl | undefined => inject(windowControlKey, undefined)

export function useInjectWindowControl(): IWindowControl {
  const windowControl = useInjectWindowControlOptional()
  if (!windowControl) {
    throw new Error('[useInjectWindowControl] windowControl 未注入，请确保在 main 或子应用入口调用 provide')
  }
  return windowControl
}
