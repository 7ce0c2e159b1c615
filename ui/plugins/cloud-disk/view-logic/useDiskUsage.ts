import { onScopeDispose, ref, shallowRef } from 'vue'
import { createAnswers } from '@/utils/answers'
import { CloudDiskApi } from '../api/CloudDiskApi'
import type { CloudDiskType, CloudDiskUsage } from '../types'

/** How full a disk is. */
export function useDiskUsage(diskType: CloudDiskType) {
  const usageInfo = shallowRef<CloudDiskUsage>()
  const usageLoadError = ref(false)
  const answers = createAnswers()
  onScopeDispose(answers.drop)

  return {
    usageInfo,
    usageLoadError,
    /** Tells whether it succeeded. */
    async loadUsageInfo(): Promise<boolean> {
      usageLoadError.value = false
      const mayUse = answers.ask()
      try {
        const usage = await CloudDiskApi.getDiskUsage(diskType)
        if (mayUse()) usageInfo.value = usage
        return true
      } catch (error) {
        console.error('Storage usage not loaded:', error)
        if (mayUse()) usageLoadError.value = true
        return false
      }
    },
  }
}
