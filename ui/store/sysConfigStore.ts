import { defineStore } from 'pinia'
import { computed, shallowRef } from 'vue'
import { SysConfigApi } from '@/api/SysConfigApi'
import { STORAGE_KEYS } from '@/constants/storageKeys'
import type { SysConfig } from '@/types'
import { createAnswers } from '@/utils/answers'

/** What the organisation's server offers and allows; the last known state counts from start-up on. */
export const useSysConfigStore = defineStore(
  'sys_config_store',
  () => {
    const sysConfig = shallowRef<SysConfig>({})
    const permission = shallowRef<string[]>([])
    const configAnswers = createAnswers()
    const permissionAnswers = createAnswers()
    const brandingAnswers = createAnswers()

    async function loadData(): Promise<void> {
      try {
        const mayUseConfig = configAnswers.ask()
        const config = await SysConfigApi.getConfig()
        if (!mayUseConfig()) return
        sysConfig.value = config ?? {}
        const mayUsePermission = permissionAnswers.ask()
        const permissions = await SysConfigApi.getPermission()
        if (mayUsePermission()) permission.value = permissions ?? []
      } catch (error) {
        console.error('加载系统配置失败:', error)
      }
    }

    async function loadBranding(): Promise<void> {
      try {
        // The user may have chosen another server meanwhile.
        const mayUse = brandingAnswers.ask()
        const branding = await SysConfigApi.getBranding()
        if (mayUse()) sysConfig.value = { ...sysConfig.value, ...branding }
      } catch (error) {
        console.error('加载品牌配置失败:', error)
      }
    }

    /** The configuration belongs to the server and stays; what the account may do ends with its sign-in. */
    function resetPermission(): void {
      configAnswers.drop()
      permissionAnswers.drop()
      permission.value = []
    }

    /** Another server has other rules, and perhaps no name of its own. */
    function forget(): void {
      configAnswers.drop()
      brandingAnswers.drop()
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
