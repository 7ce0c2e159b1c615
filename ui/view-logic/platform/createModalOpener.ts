import type { Component } from 'vue'
import { signInSignal } from '@/api/session'
import { mountModalApp } from './mountModalApp'

/** Returns a function that loads a dialog's view and opens it. Ignores further calls while the view is loading. */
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
