import { useIntervalFn } from '@vueuse/core'
import { onScopeDispose, ref, shallowRef } from 'vue'
import { generateQrCode, queryQrCodeStatus } from '@/api/LoginApi'
import { messageError, messageInfo, messageWarning } from '@/constants/toasts'
import { hookTranslate } from '@/locales'
import type { LoginResult, QrCodeStatus, QrCodeStatusResult } from '@/types'
import { createLatestGuard } from '@/utils/async'
import { isExpired, resolveQrcodeErrorMessage } from './qrcodeError'
import { reportFailure } from './reportFailure'

const QRCODE_TTL_SECONDS = 300
const POLL_INTERVAL_MS = 2000
const POLL_ERROR_THRESHOLD = 3

/** Signs in by phone: shows a QR code and polls its status until the phone confirms it. */
export function useLoginQrCode({ onConfirmed }: { onConfirmed: (signIn: LoginResult) => Promise<void> }) {
  const qrcodeUrl = ref('')
  const qrcodeStatus = ref<QrCodeStatus | ''>('')
  const scannedUser = shallowRef<QrCodeStatusResult['user']>()
  const remainingSeconds = ref(0)
  let qrcodeId = ''
  let expiresAt = 0
  let failedPolls = 0

  // Cancelled with every code: a late response must not change the next code or sign in twice.
  const guard = createLatestGuard()

  const polling = useIntervalFn(poll, POLL_INTERVAL_MS, { immediate: false })
  const countdown = useIntervalFn(
    () => {
      updateCountdown()
      if (remainingSeconds.value > 0) return
      expire()
      messageWarning(hookTranslate('login.qrcodeExpired'))
    },
    1000,
    { immediate: false },
  )

  function updateCountdown(): void {
    remainingSeconds.value = Math.max(0, Math.ceil((expiresAt - Date.now()) / 1000))
  }
  const stopCountdown = (): void => countdown.pause()
  function stopPolling(): void {
    polling.pause()
    guard.cancel()
  }
  function stop(): void {
    stopPolling()
    stopCountdown()
  }
  onScopeDispose(stop)

  function expire(): void {
    stop()
    qrcodeStatus.value = 'EXPIRED'
    remainingSeconds.value = 0
  }

  async function refreshQrcode(): Promise<void> {
    stop()
    qrcodeUrl.value = ''
    qrcodeStatus.value = ''
    scannedUser.value = undefined
    remainingSeconds.value = 0
    failedPolls = 0
    const isCurrent = guard.start()
    try {
      const ticket = await generateQrCode()
      if (!isCurrent()) return
      qrcodeId = ticket.qrcodeId
      qrcodeUrl.value = `data:image/png;base64,${ticket.qrImage}`
      qrcodeStatus.value = ticket.status || 'WAITING'
      expiresAt = Date.now() + QRCODE_TTL_SECONDS * 1000
      updateCountdown()
      countdown.resume()
      polling.resume()
    } catch (error) {
      if (isCurrent()) reportFailure(error)
    }
  }

  async function poll(): Promise<void> {
    const isCurrent = guard.start()
    const answer = await queryQrCodeStatus(qrcodeId).catch((error: unknown): QrCodeStatusResult | undefined =>
      isExpired(error) ? { status: 'EXPIRED' } : undefined,
    )
    if (!isCurrent()) return
    if (answer) {
      failedPolls = 0
      await handleStatus(answer)
      return
    }
    failedPolls += 1
    if (failedPolls === POLL_ERROR_THRESHOLD) messageWarning(hookTranslate('login.qrcodePollFailed'))
  }

  async function handleStatus({ status, user, token, needChangePassword }: QrCodeStatusResult): Promise<void> {
    qrcodeStatus.value = status
    if (status === 'SCANNED' && user) scannedUser.value = user
    else if (status === 'CONFIRMED' && token) await confirm({ token, needChangePassword })
    else if (status === 'EXPIRED') expire()
    else if (status === 'CANCELLED') {
      messageInfo(hookTranslate('login.qrcodeCancelled'))
      await refreshQrcode()
    }
  }

  async function confirm(signIn: LoginResult): Promise<void> {
    stop()
    const isCurrent = guard.start()
    try {
      await onConfirmed(signIn)
    } catch (error) {
      if (!isCurrent()) return
      messageError(resolveQrcodeErrorMessage(error, hookTranslate, 'login.qrcodeConfirmFailed'))
      await refreshQrcode()
    }
  }

  return { qrcodeUrl, qrcodeStatus, scannedUser, remainingSeconds, refreshQrcode, stopPolling, stopCountdown }
}
