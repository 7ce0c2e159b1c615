import { storeToRefs } from 'pinia'
import { computed } from 'vue'
import { useUserStore } from '@/store/userStore'
import { useWsStore } from '@/store/wsStore'

/** Whether the WebSocket connection was lost, and a manual retry. */
export function useConnectionStatus() {
  const wsStore = useWsStore()
  const { connected, hasEverConnected } = storeToRefs(wsStore)
  const { user } = storeToRefs(useUserStore())

  return {
    isReconnecting: computed(() => Boolean(user.value) && !connected.value && hasEverConnected.value),
    retry() {
      wsStore.checkStatus()
      if (!wsStore.wsApi.isOpen()) wsStore.init()
    },
  }
}
