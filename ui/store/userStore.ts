import { defineStore } from 'pinia'
import { computed, shallowReactive, shallowRef } from 'vue'
import { UserApi } from '@/api/UserApi'
import { STORAGE_KEYS } from '@/constants/storageKeys'
import type { User } from '@/types'

/** Where a name is shown: in a group, people can have a nickname. */
export type DisplayContext = 'friend' | 'group'

/** Milliseconds before a profile that failed to load is requested again. */
const RETRY_AFTER = 60_000

const isUserId = (id: string | undefined): id is string => !!id && id !== 'undefined' && id !== 'null'

let displayName = (profile: Partial<User>, _context: DisplayContext, _groupId?: string): string => profile.name ?? ''
/** Sets the function that resolves display names. It depends on the friend and group stores. */
export const onDisplayName = (rule: typeof displayName): void => {
  displayName = rule
}

/** The signed-in user and a cache of profiles. */
export const useUserStore = defineStore(
  'user_store',
  () => {
    const user = shallowRef<User | null>(null)
    const userMap = shallowReactive(new Map<string, Partial<User>>())
    const loadingStates = shallowReactive(new Map<string, boolean>())
    const errors = shallowReactive(new Map<string, Error | null>())
    const pendingRequests = new Map<string, Promise<User>>()
    const failedAt = new Map<string, number>()

    const setUser = (value: User | null): void => {
      user.value = value
    }

    /** Returns the cached profile. A missing one is requested and appears later. */
    function getMapUser(id: string | undefined): Partial<User> | undefined {
      if (!isUserId(id)) return undefined
      const profile = userMap.get(id)
      if (!profile && !pendingRequests.has(id) && performance.now() - (failedAt.get(id) ?? -Infinity) > RETRY_AFTER) {
        fetchUser(id).catch((error: unknown) => console.warn('Profile not loaded:', error))
      }
      return profile
    }

    async function fetchUser(id: string): Promise<User> {
      if (!isUserId(id)) throw new Error('Invalid user ID')
      const running = pendingRequests.get(id)
      if (running) return running

      const request = UserApi.getUser(id)
      // False after a sign-out, which clears `pendingRequests`.
      const isWanted = (): boolean => pendingRequests.get(id) === request
      pendingRequests.set(id, request)
      errors.set(id, null)
      loadingStates.set(id, true)
      try {
        const profile = await request
        if (isWanted()) storeUser(id, profile)
        return profile
      } catch (failure) {
        if (isWanted()) {
          errors.set(id, failure instanceof Error ? failure : new Error(String(failure)))
          failedAt.set(id, performance.now())
        }
        throw failure
      } finally {
        if (isWanted()) {
          loadingStates.delete(id)
          pendingRequests.delete(id)
        }
      }
    }

    /** Merges the given fields into the cached profile. An undefined value clears its field. */
    function storeUser(id: string, fields: Partial<User>): void {
      const known = userMap.get(id)
      // Whole friend and member lists are stored: unchanged profiles must not trigger a render.
      const isNews = !known || Object.entries(fields).some(([field, value]) => known[field as keyof User] !== value)
      if (isNews) userMap.set(id, { ...known, ...fields })
    }

    function clearUser(id?: string): void {
      if (id === undefined) {
        for (const kept of [userMap, errors, failedAt]) kept.clear()
      } else {
        for (const kept of [userMap, errors, failedAt]) kept.delete(id)
      }
    }

    function resetState(): void {
      user.value = null
      clearUser()
      loadingStates.clear()
      pendingRequests.clear()
    }

    return {
      user,
      getUser: computed(() => user.value),
      userMap,
      loadingStates,
      errors,
      setUser,
      getMapUser,
      fetchUser,
      storeUser,
      isLoading: (id: string): boolean => loadingStates.get(id) ?? false,
      error: (id: string): Error | null => errors.get(id) ?? null,
      clearUser,
      resetState,
      getDisplayName(id: string, context: DisplayContext = 'friend', groupId?: string): string {
        const profile = getMapUser(id)
        return profile ? displayName({ ...profile, id }, context, groupId) : ''
      },
    }
  },
  { persist: { key: STORAGE_KEYS.stores.user, pick: ['user'], deep: false } },
)
