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

/** Time to read the success message before the redirect. */
const REDIRECT_DELAY_MS = 800

/** Returns an http(s) address only: a `javascript:` address could read the user's token from this page. */
function toWebAddress(address: unknown): string | undefined {
  const url = typeof address === 'string' ? URL.parse(address) : null
  return url && ['http:', 'https:'].includes(url.protocol) ? url.href : undefined
}

/** A new desktop window gets the session token from the host. */
async function restoreAuthSession(): Promise<void> {
  if (AuthApi.getToken()) return
  try {
    const token = await globalThis.desktopBridge?.ipcBridge.invoke(IpcChannel.WINDOW_TOKEN)
    if (token) AuthApi.setToken(token)
  } catch (error) {
    console.warn('The window got no token:', error)
  }
}

/** Grants a web application access, at once or with the user's consent, then redirects the window to it. */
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
  /** The reason why the request failed. */
  const failure = ref('')
  const isApproving = ref(false)
  let redirectTimer: ReturnType<typeof setTimeout> | undefined
  let isDenied = false
  onScopeDispose(() => clearTimeout(redirectTimer))

  /** Replaces this page in the history: going back to it would only redirect again. */
  function redirectTo(address: string): void {
    // The browser tab has a copy of the token and no longer needs it.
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
      else if (address) redirectTo(address)
      else failure.value = text('unknownError', { detail: JSON.stringify(answer) })
    } catch (error) {
      console.error('No answer about the application:', error)
      failure.value = describeApiError(error, 'plugins.oauth2.checkLogin.messages.errorTitle')
    }
  }

  /** Gives consent. The button stays busy until the window is redirected. */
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
      redirectTimer = setTimeout(redirectTo, REDIRECT_DELAY_MS, address)
    } catch (error) {
      isApproving.value = false
      if (!isDenied) showApiErrorMessage(error, 'plugins.oauth2.checkLogin.messages.confirmFailed')
    }
  }

  /** Refuses access, also just after consent. */
  function no(): void {
    isDenied = true
    clearTimeout(redirectTimer)
    const address = joinParam(redirectUri, text('rejectParam'))
    const outside = toWebAddress(address)
    if (outside) redirectTo(outside)
    else void router.replace(address)
  }

  void tryJump()

  return { region, failure, clientId, scope, isApproving, tryJump, yes, no }
}
