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

const pause = (time: number): Promise<void> => new Promise((resolve) => setTimeout(resolve, time))

/** What runs here, and the way to forget what the account has left on this computer. */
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
      // The frame stays as it is from here on, and has to say what is going on.
      await nextTick()
      AuthApi.resetSessionState()
      // Pages may leave something behind as they go.
      await nextTick()
      StorageService.clearAccountCache()
    } catch (error) {
      console.error('Failed to clear cache:', error)
      messageError(t('sys.info.messages.failed'))
      clearing.value = false
      return
    }
    await pause(CLEARING_MS)
    messageSuccess(t('sys.info.messages.success'))
    clearing.value = false
    await pause(READING_MS)
    await router.replace('/')
  }

  async function handleClearCache(): Promise<void> {
    if (await askToConfirm({ text: t('sys.info.messages.confirm') })) await clearCache()
  }

  return { displayAppName, displayVersionLabel, infoItems, clearing, handleClearCache }
}
