import type { Session } from 'electron'
import { chromium } from './chromium'

type AskRequest = NonNullable<Parameters<Session['setPermissionRequestHandler']>[0]>
type AskCheck = NonNullable<Parameters<Session['setPermissionCheckHandler']>[0]>
type Kind = Parameters<AskRequest>[1]

/** Electron's names of the permissions that Chromium can be told to grant or refuse, and Chromium's own. */
const KINDS = {
  media: ['audioCapture', 'videoCapture'],
  'display-capture': ['displayCapture'],
  'clipboard-read': ['clipboardReadWrite'],
  'clipboard-sanitized-write': ['clipboardSanitizedWrite'],
  geolocation: ['geolocation'],
  notifications: ['notifications'],
  'idle-detection': ['idleDetection'],
  midi: ['midi'],
  keyboardLock: ['keyboardLock'],
  pointerLock: ['pointerLock'],
  'local-network': ['localNetwork', 'localNetworkAccess', 'loopbackNetwork'],
} as const satisfies Partial<Record<Kind, string[]>>

let askRequest: AskRequest = (_page, _kind, answer) => answer(true)
let askCheck: AskCheck = () => true

/** Lets every request pass. */
const webRequest = { onBeforeRequest(): void {} }

export const session = {
  defaultSession: {
    webRequest,
    setPermissionRequestHandler(handler: AskRequest | null) {
      askRequest = handler ?? askRequest
    },
    setPermissionCheckHandler(handler: AskCheck | null) {
      askCheck = handler ?? askCheck
    },
    /** Chromium's own spell checker takes no word from outside. */
    setSpellCheckerLanguages(): void {},
  },
  /** For requests of the host alone, which share nothing here. */
  fromPartition: () => ({ webRequest }),
}

const WITH_ORIGIN = ['file:', 'http:', 'https:']
const decided = new Set<string>()

/** Asks the host for all permissions of a page before it loads; Chromium then neither prompts nor asks again. */
export async function grantPermissions(url: string): Promise<void> {
  const { origin, protocol } = new URL(url)
  if (decided.has(origin) || !WITH_ORIGIN.includes(protocol)) return
  decided.add(origin)
  const details = { requestingUrl: url, isMainFrame: true }
  const isGranted = (kind: Kind): boolean => {
    let granted = false
    askRequest(null as never, kind, (answer) => (granted = answer), details as never)
    return granted && askCheck(null, kind as never, origin, details as never)
  }
  const permissions = Object.entries(KINDS).flatMap(([kind, names]) => (isGranted(kind as Kind) ? names : []))
  // Pages from files have no origin to name: what they get holds wherever nothing else was decided.
  await chromium().send('Browser.grantPermissions', {
    permissions: [...permissions],
    ...(protocol === 'file:' ? {} : { origin }),
  })
}
