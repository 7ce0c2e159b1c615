import { defineStore } from 'pinia'
import { computed, shallowRef } from 'vue'
import { SysConfigApi } from '@/api/SysConfigApi'
import { STORAGE_KEYS } from '@/constants/storageKeys'
import type { SysConfig } from '@/types'
import { createLatestGuard } from '@/utils/async'

/** What the organisation's server offers and allows; the last known state counts from start-up on. */
export const useSysConfigStore = defineStore(
  'sys_config_store',
  () => {
    const sysConfig = shallowRef<SysConfig>({})
    const permission = shallowRef<string[]>([])
    const configGuard = createLatestGuard()
    const permissionGuard = createLatestGuard()
    const brandingGuard = createLatestGuard()

    async function loadData(): Promise<void> {
      try {
        const isConfigCurrent = configGuard.start()
        const config = await SysConfigApi.getConfig()
        if (!isConfigCurrent()) return
        sysConfig.value = config ?? {}
        const isPermissionCurrent = permissionGuard.start()
        const permissions = await SysConfigApi.getPermission()
        if (isPermissionCurrent()) permission.value = permissions ?? []
      } catch (error) {
        console.error('加载系统配置失败:', error)
      }
    }

    async function loadBranding(): Promise<void> {
      try {
        // The user may have chosen another server meanwhile.
        const isCurrent = brandingGuard.start()
        const branding = await SysConfigApi.getBranding()
        if (isCurrent()) sysConfig.value = { ...sysConfig.value, ...branding }
      } catch (error) {
        console.error('加载品牌配置失败:', error)
      }
    }

    /** The configuration belongs to the server and stays; what the account may do ends with its sign-in. */
    function resetPermission(): void {
      configGuard.cancel()
      permissionGuard.cancel()
      permission.value = []
    }

    /** Another server has other rules, and perhaps no name of its own. */
    function forget(): void {
      configGuard.cancel()
      brandingGuard.cancel()
      sysConfig.value = {}
    }

    return {
      sysConfig,
      permission,
      config: computed(() => sysConfig.value),
      loadData,
      loadBranding,
      resetPermission,
      forget,
      hasPermission: (value: string): boolean => permission.value.includes(value),
    }
  },
  { persist: { key: STORAGE_KEYS.stores.config, pick: ['sysConfig', 'permission'], deep: false } },
)
