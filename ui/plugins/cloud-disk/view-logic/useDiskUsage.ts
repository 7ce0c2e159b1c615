import { ref, shallowRef } from 'vue'
import { createLatestGuard } from '@/utils/async'
import { CloudDiskApi } from '../api/CloudDiskApi'
import type { CloudDiskType, CloudDiskUsage } from '../types'

export function useDiskUsage(diskType: CloudDiskType) {
  const usageInfo = shallowRef<CloudDiskUsage>()
  const usageLoadError = ref(false)
  const guard = createLatestGuard()

  return {
    usageInfo,
    usageLoadError,
    /** Returns whether it succeeded. */
    async loadUsageInfo(): Promise<boolean> {
      usageLoadError.value = false
      const isCurrent = guard.start()
      try {
        const usage = await CloudDiskApi.getDiskUsage(diskType)
        if (isCurrent()) usageInfo.value = usage
        return true
      } catch (error) {
        console.error('Storage usage not loaded:', error)
        if (isCurrent()) usageLoadError.value = true
        return false
      }
    },
  }
}
