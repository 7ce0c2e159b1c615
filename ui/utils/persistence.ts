import type { PiniaPluginContext, StateTree } from 'pinia'
import { toRaw, watch } from 'vue'
import { onAccountCacheClear, type StorageScope, StorageService } from './storage'

type Kept = Record<string, unknown>

export interface PersistOptions {
  key: string
  /** The state fields to keep, in the order in which they are stored. */
  pick: readonly string[]
  storage?: StorageScope
  /** Milliseconds between two writes; without it a store writes at most once a turn. */
  throttle?: number
  /** False for fields that are replaced and never changed in place: nothing inside them is walked then. */
  deep?: boolean
  /** A state field that counts the changes inside the kept ones: it is watched in place of walking them. */
  counter?: string
  /** Writes the kept fields as JSON, for a store so large that somebody would feel it. */
  spell?(kept: Kept): string
  /** Gives what of the stored fields can be used. */
  check?(kept: Kept): Kept
}

declare module 'pinia' {
  export interface DefineStoreOptionsBase<S extends StateTree, Store> {
    persist?: PersistOptions
  }
}

/** Restores the named fields when a store is created and writes them back as one JSON object when they change. */
export function persistence({ store, options }: PiniaPluginContext): void {
  const persist = options.persist
  if (!persist) return
  const { key, pick, storage = 'local', throttle, counter, deep = !counter } = persist
  const { spell = JSON.stringify, check = (kept: Kept) => kept } = persist
  const state = store as unknown as Kept

  let waiting: (() => void) | undefined
  /** Milliseconds that the latest write took: what takes long is written more rarely. */
  let cost = 0
  const write = (): void => {
    waiting?.()
    waiting = undefined
    const start = performance.now()
    StorageService.write(storage, key, spell(Object.fromEntries(pick.map((field) => [field, toRaw(state[field])]))))
    cost = performance.now() - start
  }
  const schedule = (): void => {
    if (waiting) return
    if (throttle === undefined) {
      let stale = false
      waiting = () => {
        stale = true
      }
      queueMicrotask(() => stale || write())
    } else {
      const timer = setTimeout(write, throttle + 50 * cost)
      waiting = () => clearTimeout(timer)
    }
  }

  const stored = StorageService.readJson(storage, key)
  if (stored && typeof stored === 'object') {
    const kept = check(stored as Kept)
    for (const field of pick) if (Object.hasOwn(kept, field)) state[field] = kept[field]
    write()
  }
  // Seen at once, so that a sign-out right after the change can still drop the write.
  const watched = counter ? [...pick, counter] : pick
  watch(() => watched.map((field) => state[field]), schedule, { deep, flush: 'sync' })
  if (throttle !== undefined) globalThis.addEventListener?.('pagehide', () => waiting && write())
  onAccountCacheClear(() => {
    waiting?.()
    waiting = undefined
  })
}
