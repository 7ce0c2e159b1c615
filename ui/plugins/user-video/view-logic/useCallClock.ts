import { useIntervalFn } from '@vueuse/core'
import { computed, ref } from 'vue'
import { resolveTestModeVideoDurationLimit } from '@/config/sysConfig'
import { messageWarning } from '@/constants/toasts'
import { hookTranslate } from '@/locales'
import { useSysConfigStore } from '@/store/sysConfigStore'
import { useUserStore } from '@/store/userStore'
import { twoDigits } from '@/utils/formatDate'

/** Minutes and seconds, such as "62:05" after more than an hour. */
export const formatCallTime = (seconds: number): string =>
  `${twoDigits(Math.floor(seconds / 60))}:${twoDigits(seconds % 60)}`

/**
 * The length of the connected call, which a correction of the computer's time doesn't change. In test mode the server may limit
 * it for users without a department.
 */
export function useCallClock(endCall: () => unknown) {
  const startTime = ref<number>()
  const callDuration = ref(0)

  /** Milliseconds; 0 for a call that was never connected. */
  const duration = (): number => (startTime.value === undefined ? 0 : Math.round(performance.now() - startTime.value))

  const timer = useIntervalFn(tick, 1000, { immediate: false })
  function tick(): void {
    callDuration.value = Math.floor(duration() / 1000)
    const minutes = resolveTestModeVideoDurationLimit(useSysConfigStore().sysConfig, useUserStore().user?.deptId)
    if (minutes <= 0 || callDuration.value < minutes * 60) return
    messageWarning(hookTranslate('plugins.userVideo.messages.durationLimitReached', { minutes }))
    endCall()
  }

  return {
    isConnect: computed(() => startTime.value !== undefined),
    formattedTime: computed(() => formatCallTime(callDuration.value)),
    startCallTimer(): void {
      startTime.value = performance.now()
      timer.resume()
    },
    duration,
  }
}
