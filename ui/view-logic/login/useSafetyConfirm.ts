import { useIntervalFn } from '@vueuse/core'
import { computed, onScopeDispose, ref } from 'vue'
import { useI18n } from 'vue-i18n'

const READING_SECONDS = 10

/** Shows the safety notice during a sign-in. The user can confirm it after ten seconds. */
export function useSafetyConfirm() {
  const { t } = useI18n()
  const safetyDialogVisible = ref(false)
  const safetyCountdown = ref(0)
  let confirmed: (() => void) | undefined

  const countdown = useIntervalFn(
    () => {
      safetyCountdown.value -= 1
      if (safetyCountdown.value <= 0) countdown.pause()
    },
    1000,
    { immediate: false },
  )
  onScopeDispose(() => {
    confirmed = undefined
  })

  const safetyConfirmDisabled = computed(() => safetyCountdown.value > 0)
  const safetyConfirmLabel = computed(() =>
    safetyConfirmDisabled.value
      ? t('common.disclaimer.confirmCountdown', { seconds: safetyCountdown.value })
      : t('common.disclaimer.confirm'),
  )

  /** Resolves on confirmation. Never settles if the user leaves the page. */
  function waitForSafetyConfirm(): Promise<void> {
    safetyDialogVisible.value = true
    safetyCountdown.value = READING_SECONDS
    countdown.resume()
    return new Promise((resolve) => {
      confirmed = resolve
    })
  }

  function handleSafetyConfirm(): void {
    if (safetyConfirmDisabled.value) return
    safetyDialogVisible.value = false
    confirmed?.()
    confirmed = undefined
  }

  return { safetyDialogVisible, safetyConfirmDisabled, safetyConfirmLabel, waitForSafetyConfirm, handleSafetyConfirm }
}
