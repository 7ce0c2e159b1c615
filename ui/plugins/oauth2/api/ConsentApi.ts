import { FetchRequest } from '@/api/FetchRequest'
import { fetchWithoutCache } from '@/api/fetchWithoutCache'
import { resolveToken } from '@/api/session'
import { createTraceId } from '@/api/TiqApiError'
import { hookTranslate } from '@/locales'
import { path } from '@/utils/path'

/** A response of the authorization server. It has no result envelope, and its codes never sign the user out. */
export interface ConsentAnswer {
  code?: number
  /** The address to redirect the window to. */
  redirect_uri?: unknown
  msg?: string
  data?: unknown
}

async function request(address: string, form?: URLSearchParams): Promise<ConsentAnswer> {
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
  /** Asks whether the application gets access without the user's consent. */
  static getRedirectUri(clientId: string, scope: string, redirectUri: string) {
    return request(
      path`/oauth2/getRedirectUri?response_type=code&client_id=${clientId}&scope=${scope}&redirect_uri=${redirectUri}&build_redirect_uri=true`,
    )
  }
  /** Gives consent, with the parameters of the application's request. */
  static doConfirm(params: Record<string, string>) {
    const given = Object.entries(params).filter(([, value]) => value)
    return request('/oauth2/doConfirm', new URLSearchParams([...given, ['build_redirect_uri', 'true']]))
  }
}
