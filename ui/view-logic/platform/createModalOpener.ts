import type { Component } from 'vue'
import { mountModalApp } from './mountModalApp'

/** Opens a dialog whose view is loaded when it is first wanted. Whoever presses twice meanwhile gets it once. */
export function createModalOpener<Props extends Record<string, unknown>>(load: () => Promise<{ default: Component }>) {
  let isLoading = false
  return async (props: Props): Promise<void> => {
    if (isLoading) return
    isLoading = true
    try {
      const { default: view } = await load()
      mountModalApp(view, props)
    } finally {
      isLoading = false
    }
  }
}
