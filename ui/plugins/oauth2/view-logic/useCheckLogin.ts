import { onScopeDispose, ref } from 'vue'
import { useI18n } from 'vue-i18n'
import { useRoute, useRouter } from 'vue-router'
import { AuthApi } from '@/api/AuthApi'
import { tiqApiErrorFromSaResult } from '@/api/TiqApiError'
import { messageSuccess } from '@/constants/toasts'
import { IpcChannel } from '@/enum'
import { describeApiError, showApiErrorMessage } from '@/view-logic/platform/showApiErrorMessage'
import { useInjectWindowControl } from '@/view-logic/platform/windowControl'
import { ConsentApi } from '../api/ConsentApi'
import { joinParam } from './joinParam'

const READING_MS = 800

/** The address as the window may open it: this page holds the user's token, and no script of others may run in it. */
function toWebAddress(address: unknown): string | undefined {
  const url = typeof address === 'string' ? URL.parse(address) : null
  return url && ['http:', 'https:'].includes(url.protocol) ? url.href : undefined
}

/** The window has no sign-in yet, but the host may keep one for it. */
async function restoreAuthSession(): Promise<void> {
  if (AuthApi.getToken()) return
  try {
    const token = await globalThis.desktopBridge?.ipcBridge.invoke(IpcChannel.WINDOW_TOKEN)
    if (token) AuthApi.setToken(token)
  } catch (error) {
    console.warn('The window has got no sign-in:', error)
  }
}

/** Lets a web application in, at once or with the user's consent; then its own pages take over the window. */
export function useCheckLogin() {
  const { t } = useI18n()
  const route = useRoute()
  const router = useRouter()
  const { isWeb } = useInjectWindowControl()
  const text = (key: string, values = {}): string => t(`plugins.oauth2.checkLogin.messages.${key}`, values)

  const params = Object.fromEntries(Object.entries(route.query).map(([name, value]) => [name, String(value ?? '')]))
  const getParam = (name: string): string => params[name] ?? ''
  const [clientId, scope, redirectUri] = ['client_id', 'scope', 'redirect_uri'].map(getParam) as [
    string,
    string,
    string,
  ]

  const region = ref<'default' | 'confirm'>('default')
  /** Why the page got no further. */
  const failure = ref('')
  const isApproving = ref(false)
  let leaving: ReturnType<typeof setTimeout> | undefined
  let isDenied = false
  onScopeDispose(() => clearTimeout(leaving))

  /** Nothing leads back to this page, which would only send the window on once more. */
  function leaveFor(address: string): void {
    // A browser's tab has a copy of the sign-in, and no use for it any more.
    if (isWeb) AuthApi.clearToken()
    location.replace(address)
  }

  async function tryJump(): Promise<void> {
    failure.value = ''
    await restoreAuthSession()
    try {
      const answer = await ConsentApi.getRedirectUri(clientId, scope, redirectUri)
      const address = answer.code === 200 && toWebAddress(answer.redirect_uri)
      if (answer.code === 411) region.value = 'confirm'
      else if (address) leaveFor(address)
      else failure.value = text('unknownError', { detail: JSON.stringify(answer) })
    } catch (error) {
      console.error('No answer about the application:', error)
      failure.value = describeApiError(error, 'plugins.oauth2.checkLogin.messages.errorTitle')
    }
  }

  /** Approves; from then on the button stays busy until the window has left. */
  async function yes(): Promise<void> {
    if (isApproving.value) return
    isApproving.value = true
    try {
      const answer = await ConsentApi.doConfirm(params)
      if (answer.code !== 200) throw tiqApiErrorFromSaResult(answer, 500)
      const address = toWebAddress(answer.redirect_uri)
      if (!address) throw new Error()
      if (isDenied) return
      messageSuccess(text('confirmSuccess'))
      leaving = setTimeout(leaveFor, READING_MS, address)
    } catch (error) {
      isApproving.value = false
      if (!isDenied) showApiErrorMessage(error, 'plugins.oauth2.checkLogin.messages.confirmFailed')
    }
  }

  /** Denies, also what has just been approved. */
  function no(): void {
    isDenied = true
    clearTimeout(leaving)
    const address = joinParam(redirectUri, text('rejectParam'))
    const outside = toWebAddress(address)
    if (outside) leaveFor(outside)
    else void router.replace(address)
  }

  void tryJump()

  return { region, failure, clientId, scope, isApproving, tryJump, yes, no }
}
