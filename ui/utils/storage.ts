import { ACCOUNT_CACHE_STORAGE_KEYS, belongsToTab, holdsUserWork } from '@/constants/storageKeys'
import { IpcChannel } from '@/enum'

const FLUSH_DELAY_MS = 1000

/** "local" survives restarts and is shared by all windows; "session" ends with the window. */
export type StorageScope = 'local' | 'session'

/** In a browser the user's data is kept per tab and ends with it: the computer may be shared. */
const placeOf = (scope: StorageScope, key: string): StorageScope =>
  import.meta.env.VITE_TYPE === 'WEB' && belongsToTab(key) ? 'session' : scope

/** Access to the browser storage that never throws. */
export class StorageService {
  static resolveStorage(scope: StorageScope): Storage | null {
    try {
      return scope === 'local' ? globalThis.localStorage : globalThis.sessionStorage
    } catch {
      return null // the page has no storage
    }
  }

  static read(scope: StorageScope, key: string): string | null {
    try {
      return this.resolveStorage(placeOf(scope, key))?.getItem(key) ?? null
    } catch {
      return null
    }
  }

  /** Returns false if the storage is full or missing. */
  static write(scope: StorageScope, key: string, value: string): boolean {
    try {
      const storage = this.resolveStorage(placeOf(scope, key))
      storage?.setItem(key, value)
      if (holdsUserWork(key)) flushSoon()
      return storage !== null
    } catch (error) {
      logOnce(key, error)
      return false
    }
  }

  static remove(scope: StorageScope, key: string): void {
    try {
      this.resolveStorage(placeOf(scope, key))?.removeItem(key)
      if (holdsUserWork(key)) flushSoon()
    } catch {
      // no storage, nothing to remove
    }
  }

  static readLocal = (key: string): string | null => this.read('local', key)
  static writeLocal = (key: string, value: string): boolean => this.write('local', key, value)
  static removeLocal = (key: string): void => this.remove('local', key)
  static readSession = (key: string): string | null => this.read('session', key)
  static writeSession = (key: string, value: string): boolean => this.write('session', key, value)
  static removeSession = (key: string): void => this.remove('session', key)

  static readJson(scope: StorageScope, key: string): unknown {
    const text = this.read(scope, key)
    if (!text) return null
    try {
      return JSON.parse(text)
    } catch {
      return null // invalid JSON counts as absent
    }
  }

  static writeJson = (scope: StorageScope, key: string, value: unknown): boolean =>
    this.write(scope, key, JSON.stringify(value))

  static localKeys(): string[] {
    try {
      const places = import.meta.env.VITE_TYPE === 'WEB' ? (['local', 'session'] as const) : (['local'] as const)
      return places.flatMap((place) => Object.keys(this.resolveStorage(place) ?? {}))
    } catch {
      return []
    }
  }

  static clearLocalKeys(keys: readonly string[]): void {
    for (const key of keys) this.removeLocal(key)
  }

  static clearSessionKeys(keys: readonly string[]): void {
    for (const key of keys) this.removeSession(key)
  }

  static clearAccountCache(): void {
    for (const drop of beforeAccountCacheCleared) drop()
    this.clearLocalKeys(ACCOUNT_CACHE_STORAGE_KEYS)
  }
}

const beforeAccountCacheCleared = new Set<() => void>()

/** Registers a function that cancels delayed writes: they would restore the cache of the previous account. */
export const onAccountCacheClear = (drop: () => void): void => {
  beforeAccountCacheCleared.add(drop)
}

let flushTimer: ReturnType<typeof setTimeout> | undefined
/** Chromium writes changes to the disk up to a minute later: the user's work would be lost if the client were killed. */
function flushSoon(): void {
  const bridge = globalThis.desktopBridge?.ipcBridge
  if (!bridge || flushTimer) return
  flushTimer = setTimeout(() => {
    flushTimer = undefined
    bridge.send(IpcChannel.FLUSH_STORAGE)
  }, FLUSH_DELAY_MS)
}

// A full storage fails at every write: warn once per key.
const logged = new Set<string>()
function logOnce(key: string, error: unknown): void {
  if (logged.has(key)) return
  logged.add(key)
  console.warn(`Storage refused "${key}"`, error)
}
