import { defineStore, getActivePinia } from 'pinia'
import { markRaw, ref, watch } from 'vue'
import { type SendOptions, WsApi } from '@/api/WsApi'
import { store } from '@/locales/localeStore'

/** The connection as views and stores see it. */
export const useWsStore = defineStore('online_store', () => {
  const wsApi = markRaw(WsApi.getInstance())
  /** The main window has lost the focus. */
  const blur = ref(false)
  /** The system is suspended. */
  const sleep = ref(false)
  const connected = ref(false)
  /** Whether this sign-in has had a link: before the first one nobody needs to hear that there is none. */
  const hasEverConnected = ref(false)

  wsApi.onConnectionStateChange((open) => {
    connected.value = open
    if (open) hasEverConnected.value = true
  })

  return {
    wsApi,
    blur,
    sleep,
    connected,
    hasEverConnected,
    init: () => wsApi.init(),
    close(resetSession = false): void {
      if (resetSession) {
        wsApi.endSession()
        hasEverConnected.value = false
      } else wsApi.close()
    },
    send: (text: string, options?: SendOptions): boolean => wsApi.send(text, options),
    checkStatus: () => wsApi.checkStatus(),
    updateLocale: (locale?: string) => wsApi.updateLocale(locale),
    setBlur(value: boolean): void {
      blur.value = value
    },
    setSleep(value: boolean): void {
      sleep.value = value
    },
  }
})

/** The connection store for code outside views. */
export const ensureWsStore = () => useWsStore(getActivePinia() ?? store)

/** Calls `reload` when the connection is back after a break: frames that the server pushed meanwhile are lost. */
export function onReconnect(reload: () => void): void {
  const connection = useWsStore()
  let wasLost = false
  watch(
    () => connection.connected,
    (isConnected) => {
      if (isConnected && wasLost) reload()
      wasLost = !isConnected
    },
  )
}
