import { promiseTimeout } from '@vueuse/core'
import { storeToRefs } from 'pinia'
import { computed, nextTick, ref } from 'vue'
import { useI18n } from 'vue-i18n'
import { useRouter } from 'vue-router'
import { AuthApi } from '@/api/AuthApi'
import { packageJson } from '@/config'
import { resolveAppName, resolveServerVersion } from '@/config/sysConfig'
import { messageError, messageSuccess } from '@/constants/toasts'
import { useSysConfigStore } from '@/store/sysConfigStore'
import { StorageService } from '@/utils/storage'
import { askToConfirm } from '@/view-logic/platform/askToConfirm'

const CLEARING_MS = 1000
const READING_MS = 500

/** Facts about the client and server, and a button that clears the account's stored data. */
export function useSystemInfo() {
  const { t } = useI18n()
  const router = useRouter()
  const { sysConfig } = storeToRefs(useSysConfigStore())
  const host = AuthApi.getIp()
  const clearing = ref(false)

  const displayAppName = computed(() => resolveAppName(sysConfig.value))
  const displayVersionLabel = computed(() => `v${resolveServerVersion(sysConfig.value) || packageJson.version}`)
  const infoItems = computed(() => {
    const values = { name: displayAppName.value, version: displayVersionLabel.value, host }
    return (['name', 'version', 'host'] as const).map((key) => ({
      key,
      label: t(`sys.info.items.${key}`),
      value: values[key],
      isFixedWidth: key !== 'name',
    }))
  })

  async function clearCache(): Promise<void> {
    clearing.value = true
    try {
      // Render the loading state first: the reset freezes the page.
      await nextTick()
      AuthApi.resetSessionState()
      // Pages may store something while they unmount: clear it too.
      await nextTick()
      StorageService.clearAccountCache()
    } catch (error) {
      console.error('Failed to clear cache:', error)
      messageError(t('sys.info.messages.failed'))
      clearing.value = false
      return
    }
    await promiseTimeout(CLEARING_MS)
    messageSuccess(t('sys.info.messages.success'))
    clearing.value = false
    await promiseTimeout(READING_MS)
    await router.replace('/')
  }

  async function handleClearCache(): Promise<void> {
    if (await askToConfirm({ text: t('sys.info.messages.confirm') })) await clearCache()
  }

  return { displayAppName, displayVersionLabel, infoItems, clearing, handleClearCache }
}
