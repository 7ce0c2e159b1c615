import { isClientPage } from './clientPages'

/** Camera, microphone and screen, for calls, meetings and screenshots. */
const MEDIA_PERMISSIONS = ['media', 'audioCapture', 'videoCapture', 'display-capture']

const PAGE_PERMISSIONS = new Set([...MEDIA_PERMISSIONS, 'clipboard-read', 'clipboard-sanitized-write', 'fullscreen'])

// macOS makes the network stack ask for it before the client may reach a server in the same building.
const LOCAL_NETWORK = 'local-network'

/** Whether a permission is granted; the stack itself asks without a page. */
export function isPermitted(permission: string, asker: { requestingUrl?: string; isMainFrame: boolean }): boolean {
  const { requestingUrl, isMainFrame } = asker
  if (!requestingUrl) return permission === LOCAL_NETWORK
  return (
    isMainFrame && isClientPage(requestingUrl) && (PAGE_PERMISSIONS.has(permission) || permission === LOCAL_NETWORK)
  )
}
