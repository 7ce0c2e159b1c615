import { storeToRefs } from 'pinia'
import { computed } from 'vue'
import { useUserStore } from '@/store/userStore'
import { useWsStore } from '@/store/wsStore'

/** Whether the link to the server was lost, and another try at the user's word. */
export function useConnectionStatus() {
  const wsStore = useWsStore()
  const { connected, hasEverConnected } = storeToRefs(wsStore)
  const { user } = storeToRefs(useUserStore())

  return {
    // Before the first connection of a sign-in there is nothing that could have been lost.
    isReconnecting: computed(() => Boolean(user.value) && !connected.value && hasEverConnected.value),
    retry() {
      wsStore.checkStatus()
      if (!wsStore.wsApi.isOpen()) wsStore.init()
    },
  }
}
