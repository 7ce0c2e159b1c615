import type { PiniaPluginContext, StateTree } from 'pinia'
import { watch } from 'vue'
import { onAccountCacheClear, type StorageScope, StorageService } from '@/utils/storage'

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
  const state = store as unknown as Record<string, unknown>

  let waiting: (() => void) | undefined
  const write = (): void => {
    waiting?.()
    waiting = undefined
    StorageService.writeJson(storage, key, Object.fromEntries(pick.map((field) => [field, state[field]])))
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
      const timer = setTimeout(write, throttle)
      waiting = () => clearTimeout(timer)
    }
  }

  const kept = StorageService.readJson(storage, key)
  if (kept && typeof kept === 'object') {
    for (const field of pick) if (Object.hasOwn(kept, field)) state[field] = (kept as Record<string, unknown>)[field]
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
