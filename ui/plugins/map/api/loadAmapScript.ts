import { getHttpAddress } from '@/config/serverAddress'
import type { AMapApi } from './amap'

declare global {
  interface Window {
    AMap?: AMapApi
    _AMapSecurityConfig?: { securityJsCode: string }
  }
}

const env = import.meta.env

/** After this time the load fails and the user can retry. */
const TIMEOUT_MS = 20_000

let loading: Promise<AMapApi> | undefined

/** Loads the map service on first use. Parallel calls share one load; a failed one can be repeated. */
export async function loadAmapScript(
  key = env.VITE_AMAP_KEY,
  securityCode = env.VITE_AMAP_SECURITY_CODE,
): Promise<AMapApi> {
  if (window.AMap) return window.AMap
  if (!key) throw new Error('缺少高德地图配置：VITE_AMAP_KEY')
  loading ??= load(key, securityCode).finally(() => {
    loading = undefined
  })
  return loading
}

async function load(key: string, securityCode: string): Promise<AMapApi> {
  if (securityCode) window._AMapSecurityConfig = { securityJsCode: securityCode }
  const script = document.createElement('script')
  script.src = `${env.VITE_AMAP_ADDRESS || getHttpAddress()}/maps?v=2.0&key=${encodeURIComponent(key)}`
  let timer: ReturnType<typeof setTimeout> | undefined
  try {
    await new Promise((resolve, reject) => {
      script.onload = resolve
      script.onerror = reject
      timer = setTimeout(() => reject(new Error('The map service does not respond.')), TIMEOUT_MS)
      document.body.append(script)
    })
    if (!window.AMap) throw new Error('The script of the map service defines no map.')
    return window.AMap
  } catch (error) {
    script.remove()
    throw error
  } finally {
    clearTimeout(timer)
  }
}
