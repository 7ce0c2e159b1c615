import { defineStore } from 'pinia'
import { computed, shallowReactive, shallowRef } from 'vue'
import { UserApi } from '@/api/UserApi'
import { STORAGE_KEYS } from '@/constants/storageKeys'
import type { User } from '@/types'

/** Whom a view talks about: a person met in a group may go by another name there. */
export type DisplayContext = 'friend' | 'group'

/** A profile that could not be loaded is asked for again when a view needs it after this time. */
const RETRY_AFTER = 60_000

const isUserId = (id: string | undefined): id is string => !!id && id !== 'undefined' && id !== 'null'

let displayName = (profile: Partial<User>, _context: DisplayContext, _groupId?: string): string => profile.name ?? ''
/** The rule that names people; it also knows friends and groups. */
export const onDisplayName = (rule: typeof displayName): void => {
  displayName = rule
}

/** The signed-in user, and the profiles of everybody else who has been seen. */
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

    /** The profile as far as it is at hand; a missing one is fetched and appears later. */
    function getMapUser(id: string | undefined): Partial<User> | undefined {
      if (!isUserId(id)) return undefined
      const profile = userMap.get(id)
      if (!profile && !pendingRequests.has(id) && Date.now() - (failedAt.get(id) ?? -Infinity) > RETRY_AFTER) {
        fetchUser(id).catch((error: unknown) => console.warn('Profile not loaded:', error))
      }
      return profile
    }

    async function fetchUser(id: string): Promise<User> {
      if (!isUserId(id)) throw new Error('Invalid user ID')
      const running = pendingRequests.get(id)
      if (running) return running

      const request = UserApi.getUser(id)
      // After a sign-out the request is forgotten here, and its answer belongs to nobody.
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
          failedAt.set(id, Date.now())
        }
        throw failure
      } finally {
        if (isWanted()) {
          loadingStates.delete(id)
          pendingRequests.delete(id)
        }
      }
    }

    /** Merges the given fields; one given without a value empties the field. */
    function storeUser(id: string, fields: Partial<User>): void {
      const known = userMap.get(id)
      // Whole friend and member lists pass here: what says nothing new must not redraw every view.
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
