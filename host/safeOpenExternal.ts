import { shell } from 'electron'

const ALLOWED_PROTOCOLS = new Set(['http:', 'https:', 'mailto:'])

/** Opens a web or mail address with the system. Returns false for all others, which could run programs. */
export async function safeOpenExternal(address: string | undefined): Promise<boolean> {
  if (!address?.trim()) return false
  try {
    const url = new URL(address.trim())
    if (!ALLOWED_PROTOCOLS.has(url.protocol)) {
      console.warn('[safeOpenExternal] 已拦截非法协议:', url.protocol, address)
      return false
    }
    await shell.openExternal(url.href)
    return true
  } catch (error) {
    console.warn('[safeOpenExternal] 无效 URL:', address, error)
    return false
  }
}
