import { onScopeDispose } from 'vue'

/** Whether the view still stands: an answer can arrive when the user has gone on. */
export function useIsShown(): () => boolean {
  let isShown = true
  onScopeDispose(() => {
    isShown = false
  })
  return () => isShown
}
