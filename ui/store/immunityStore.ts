import { defineStore } from 'pinia'
import { shallowRef } from 'vue'
import { ImmunityApi } from '@/api/ImmunityApi'
import { hookTranslate } from '@/locales'
import { createLatestGuard } from '@/utils/async'
import { useUserStore } from './userStore'

/** The chats with muted notifications, as stored on the server. */
export const useImmunityStore = defineStore('immunity_store', () => {
  const immunityList = shallowRef<string[]>([])
  const guard = createLatestGuard()

  async function loadData(): Promise<void> {
    const userId = useUserStore().user?.id
    if (!userId) return
    const isCurrent = guard.start()
    try {
      const muted = (await ImmunityApi.list(userId)) ?? []
      if (isCurrent()) immunityList.value = muted.map(({ chatId }) => chatId)
    } catch (error) {
      console.error(hookTranslate('logs.immunity.loadFailed'), error)
    }
  }

  function resetState(): void {
    guard.cancel()
    immunityList.value = []
  }

  return { immunityList, loadData, resetState }
})
