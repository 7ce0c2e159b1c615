import { isClientPage } from './clientPages'

/** For calls, meetings and screenshots. */
const MEDIA_PERMISSIONS = ['media', 'audioCapture', 'videoCapture', 'display-capture']

const PAGE_PERMISSIONS = new Set([...MEDIA_PERMISSIONS, 'clipboard-read', 'clipboard-sanitized-write', 'fullscreen'])

// macOS requires it for connections to servers in the local network.
const LOCAL_NETWORK = 'local-network'

/** Returns true if the permission is granted. Chromium's network stack asks without a `requestingUrl`. */
export function isPermitted(permission: string, asker: { requestingUrl?: string; isMainFrame: boolean }): boolean {
  const { requestingUrl, isMainFrame } = asker
  if (!requestingUrl) return permission === LOCAL_NETWORK
  return (
    isMainFrame && isClientPage(requestingUrl) && (PAGE_PERMISSIONS.has(permission) || permission === LOCAL_NETWORK)
  )
}
