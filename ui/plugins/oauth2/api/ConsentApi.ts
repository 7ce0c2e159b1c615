import { FetchRequest } from '@/api/FetchRequest'
import { fetchWithoutCache } from '@/api/fetchWithoutCache'
import { resolveToken } from '@/api/session'
import { createTraceId } from '@/api/TiqApiError'
import { hookTranslate } from '@/locales'
import { path } from '@/utils/path'

/** What the authentication centre says. Its answers have no envelope, and none of them ends the sign-in. */
export interface ConsentAnswer {
  code?: number
  /** Where the window goes from here. */
  redirect_uri?: unknown
  msg?: string
  data?: unknown
}

async function ask(address: string, form?: URLSearchParams): Promise<ConsentAnswer> {
  const token = resolveToken()
  const headers = { 'X-Trace-Id': createTraceId(), ...(token && { 'sa-token': token }) }
  const init = { method: form ? 'POST' : 'GET', headers, body: form }
  const response = await fetchWithoutCache(FetchRequest.getHost() + address, init).catch((cause: unknown) => {
    throw new Error(hookTranslate('network.errors.unreachable'), { cause })
  })
  if (!response.ok) throw new Error(`HTTP error! Status: ${response.status}`)
  return response.json().catch((cause: unknown) => {
    throw new Error(hookTranslate('network.errors.requestFailed'), { cause })
  })
}

export class ConsentApi {
  /** Whether the application is let in at once. */
  static getRedirectUri(clientId: string, scope: string, redirectUri: string) {
    return ask(
      path`/oauth2/getRedirectUri?response_type=code&client_id=${clientId}&scope=${scope}&redirect_uri=${redirectUri}&build_redirect_uri=true`,
    )
  }
  /** Takes whatever the application has asked with. */
  static doConfirm(params: Record<string, string>) {
    const given = Object.entries(params).filter(([, value]) => value)
    return ask('/oauth2/doConfirm', new URLSearchParams([...given, ['build_redirect_uri', 'true']]))
  }
}
