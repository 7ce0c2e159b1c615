import { onScopeDispose, watch } from 'vue'
import { useRouter } from 'vue-router'

interface Options {
  /** Returns true if the open chat covers the list. */
  isOpen: () => boolean
  close: () => unknown
}

/** Gives an open chat in a narrow window its own history entry: "Back" on a phone then returns to the list. */
export function useBackToSessions({ isOpen, close }: Options) {
  const router = useRouter()
  const isAtEntry = (): boolean => window.history.state?.isChatOpen === true

  watch(isOpen, (isCovering) => {
    const { path } = router.currentRoute.value
    if (isCovering && !isAtEntry()) void router.push({ path, state: { isChatOpen: true }, force: true })
  })
  const stopWatching = router.afterEach((to, from) => {
    if (to.path === from.path && isOpen() && !isAtEntry()) close()
  })
  onScopeDispose(stopWatching)

  return { goBack: () => (isAtEntry() ? router.back() : close()) }
}
