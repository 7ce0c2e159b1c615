import { onScopeDispose } from 'vue'

/** Returns a function that is true until the component unmounts: a response may arrive later. */
export function useIsMounted(): () => boolean {
  let isMounted = true
  onScopeDispose(() => {
    isMounted = false
  })
  return () => isMounted
}
