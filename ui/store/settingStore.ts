import { defineStore } from 'pinia'
import { shallowRef } from 'vue'
import { SettingApi } from '@/api/SettingApi'
import { hookTranslate } from '@/locales'
import type { Setting } from '@/types'
import { createLatestGuard } from '@/utils/async'
import { useUserStore } from './userStore'

/** The signed-in user's settings. */
export const useSettingStore = defineStore('setting_store', () => {
  const setting = shallowRef<Setting>()
  const guard = createLatestGuard()

  async function loadData(): Promise<void> {
    const userId = useUserStore().user?.id
    if (!userId) return
    const isCurrent = guard.start()
    try {
      const loaded = await SettingApi.get(userId)
      if (isCurrent()) setting.value = loaded
    } catch (error) {
      console.error(hookTranslate('logs.setting.loadFailed'), error)
    }
  }

  function resetState(): void {
    guard.cancel()
    setting.value = undefined
  }

  return { setting, loadData, resetState }
})
