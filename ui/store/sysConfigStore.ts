import { defineStore } from 'pinia'
import { computed, shallowRef } from 'vue'
import { SysConfigApi } from '@/api/SysConfigApi'
import { STORAGE_KEYS } from '@/constants/storageKeys'
import type { SysConfig } from '@/types'
import { createLatestGuard } from '@/utils/async'

/** The server's configuration and the user's rights. Both are stored, so they apply from start-up on. */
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
        // `forget` cancels this when the user switches to another server.
        const isCurrent = brandingGuard.start()
        const branding = await SysConfigApi.getBranding()
        if (isCurrent()) sysConfig.value = { ...sysConfig.value, ...branding }
      } catch (error) {
        console.error('加载品牌配置失败:', error)
      }
    }

    /** Clears the rights at sign-out. The configuration is the server's and stays. */
    function resetPermission(): void {
      configGuard.cancel()
      permissionGuard.cancel()
      permission.value = []
    }

    /** Clears the configuration when the user switches to another server. */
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
