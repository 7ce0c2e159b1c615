import type { Component } from 'vue'
import { signInSignal } from '@/api/session'
import { mountModalApp } from './mountModalApp'

/** Opens a dialog whose view is loaded when it is first wanted. Whoever presses twice meanwhile gets it once. */
export function createModalOpener<Props extends Record<string, unknown>>(load: () => Promise<{ default: Component }>) {
  let isLoading = false
  return async (props: Props): Promise<void> => {
    if (isLoading) return
    isLoading = true
    const signIn = signInSignal()
    try {
      const { default: view } = await load()
      if (!signIn.aborted) mountModalApp(view, props)
    } finally {
      isLoading = false
    }
  }
}
