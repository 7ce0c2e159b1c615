import type { PiniaPluginContext, StateTree } from 'pinia'
import { toRaw, watch } from 'vue'
import { onAccountCacheClear, type StorageScope, StorageService } from './storage'

type Kept = Record<string, unknown>

export interface PersistOptions {
  key: string
  /** The state fields to keep, in the order in which they are stored. */
  pick: readonly string[]
  storage?: StorageScope
  /** Milliseconds between two writes; by default a store writes at most once per microtask. */
  throttle?: number
  /** False for fields that are only replaced, never mutated: avoids a deep watch. */
  deep?: boolean
  /** A state field that counts changes of the picked fields: watched instead of their content. */
  counter?: string
  /** A faster replacement for JSON.stringify, for large stores. */
  spell?(kept: Kept): string
  /** Returns the valid part of the stored fields. */
  check?(kept: Kept): Kept
}

declare module 'pinia' {
  export interface DefineStoreOptionsBase<S extends StateTree, Store> {
    persist?: PersistOptions
  }
}

/** Returns true if both have the same type. Anything may replace an initial `null`. */
const hasTypeOf = (initial: unknown, value: unknown): boolean =>
  initial === null ||
  (value !== null && typeof value === typeof initial && Array.isArray(value) === Array.isArray(initial))

/**
 * Pinia plug-in: restores the picked fields when a store is created, and stores them as one JSON object when they
 * change.
 */
export function persistence({ store, options }: PiniaPluginContext): void {
  const persist = options.persist
  if (!persist) return
  const { key, pick, storage = 'local', throttle, counter, deep = !counter } = persist
  const { spell = JSON.stringify, check = (kept: Kept) => kept } = persist
  const state = store as unknown as Kept

  let waiting: (() => void) | undefined
  /** Duration of the latest write in milliseconds: slow writes happen less often. */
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
    // A value of another type could keep the client from starting, each time.
    const isUsable = (field: string) => Object.hasOwn(kept, field) && hasTypeOf(state[field], kept[field])
    for (const field of pick.filter(isUsable)) state[field] = kept[field]
    write()
  }
  // Synchronous, so that a sign-out right after a change can still cancel the write.
  const watched = counter ? [...pick, counter] : pick
  watch(() => watched.map((field) => state[field]), schedule, { deep, flush: 'sync' })
  if (throttle !== undefined) globalThis.addEventListener?.('pagehide', () => waiting && write())
  onAccountCacheClear(() => {
    waiting?.()
    waiting = undefined
  })
}
