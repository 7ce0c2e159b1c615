import { useIntervalFn } from '@vueuse/core'
import { computed, onScopeDispose, ref } from 'vue'
import { useI18n } from 'vue-i18n'

const READING_SECONDS = 10

/** Holds a sign-in until the user has had time to read the safety notice, and has confirmed it. */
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

  /** Never settles when the page is left without a confirmation. */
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
