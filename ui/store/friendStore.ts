import { defineStore } from 'pinia'
import { computed, ref, shallowRef } from 'vue'
import { FriendApi } from '@/api/FriendApi'
import type { Friend, User } from '@/types'
import { createLatestGuard, type RetryOptions, reloadUntilChanged } from '@/utils/async'
import { useUserStore } from './userStore'

const requestKey = (list: readonly Friend[]): string =>
  list
    .map(({ userId, friendId, state, createTime }) =>
      [userId, friendId, state, createTime].map((f) => f ?? '').join('|'),
    )
    .join('\n')

/** Pending friend requests, received or sent. `other` is the field with the other person's id. */
function createRequestList(fetch: () => Promise<Friend[]>, other: 'userId' | 'friendId') {
  const list = shallowRef<Friend[]>([])
  const people = computed(() => new Set(list.value.map((request) => request[other])))
  const guard = createLatestGuard()
  const change = (requests: Friend[]): void => {
    guard.cancel()
    list.value = requests
  }
  return {
    list,
    has: (userId: string): boolean => people.value.has(userId),
    async load(): Promise<void> {
      const isCurrent = guard.start()
      try {
        const loaded = await fetch()
        if (isCurrent()) list.value = loaded ?? []
      } catch (error) {
        console.error('Friend requests not loaded:', error)
      }
    },
    /** Removes an answered request. A response that is still pending can't bring it back. */
    remove: (userId: string): void => change(list.value.filter((request) => request[other] !== userId)),
    reset: (): void => change([]),
  }
}

/** The user's friends and pending friend requests. */
export const useFriendStore = defineStore('friend_store', () => {
  const friendList = shallowRef<User[]>([])
  const incoming = createRequestList(() => FriendApi.waitCheckList(), 'userId')
  const sent = createRequestList(() => FriendApi.sentList(), 'friendId')
  const isLoading = ref(false)
  const hasLoaded = ref(false)
  /** The search text of the friend list. */
  const keyword = ref('')

  const friendMap = computed(() => new Map(friendList.value.map((friend) => [friend.id, friend])))

  const friendGuard = createLatestGuard()
  let running: Promise<void> | undefined

  /** Loads the friends once per session. `force` waits for a running load, then loads again. */
  async function loadData(force?: boolean): Promise<void> {
    if (force !== true) return running ?? (hasLoaded.value ? undefined : startLoad())
    await running?.catch(() => {}) // handled by the callers of that load
    return startLoad()
  }

  /** Reloads in the background. A failure is only logged. */
  const reload = (): void => {
    loadData(true).catch((error: unknown) => console.error('Friends not reloaded:', error))
  }

  function startLoad(): Promise<void> {
    const load = loadFriends().finally(() => {
      if (running !== load) return
      running = undefined
      isLoading.value = false
    })
    running = load
    isLoading.value = true
    return load
  }

  async function loadFriends(): Promise<void> {
    const isCurrent = friendGuard.start()
    const friends = (await FriendApi.friends()) ?? []
    if (!isCurrent()) return
    friendList.value = friends
    hasLoaded.value = true
    const { storeUser } = useUserStore()
    for (const { id, name, avatar, remark } of friends) storeUser(id, { name, avatar, remark })
  }

  const isInFriendList = (userId: string): boolean => friendMap.value.has(userId)

  /** Adds a new friend at once. The next load brings the full record. */
  function addToFriendList(userId: string): void {
    if (isInFriendList(userId)) return
    friendList.value = [...friendList.value, { name: '', ...useUserStore().userMap.get(userId), id: userId }]
  }

  function resetState(): void {
    friendGuard.cancel()
    running = undefined
    friendList.value = []
    incoming.reset()
    sent.reset()
    isLoading.value = false
    hasLoaded.value = false
    keyword.value = ''
  }

  return {
    friendList,
    waitCheckList: incoming.list,
    sentList: sent.list,
    isLoading,
    hasLoaded,
    keyword,
    waitCheckCount: computed(() => incoming.list.value.length),
    loadData,
    reload,
    loadWaitCheckList: incoming.load,
    loadWaitCheckListWithRetry: (options?: RetryOptions): Promise<void> =>
      reloadUntilChanged(incoming.load, () => requestKey(incoming.list.value), options),
    loadSentList: sent.load,
    loadSentListWithRetry: (options?: RetryOptions): Promise<void> =>
      reloadUntilChanged(sent.load, () => requestKey(sent.list.value), { retryDelayMs: 200, ...options }),
    getFriend: (userId: string): User | undefined => friendMap.value.get(userId),
    isInFriendList,
    hasIncomingRequest: incoming.has,
    hasSentRequest: sent.has,
    removeIncomingRequest: incoming.remove,
    removeSentRequest: sent.remove,
    async checkIsFriend(userId: string): Promise<boolean> {
      try {
        await loadData()
      } catch (error) {
        // Fall back to asking the server about this person only.
        console.error('Friends not loaded:', error)
      }
      if (isInFriendList(userId)) return true
      const known = friendList.value
      const isFriend = await FriendApi.isFriend(userId)
      // A list that was loaded during the request is newer than this answer.
      if (isFriend && friendList.value === known) addToFriendList(userId)
      return isFriend
    },
    addToFriendList,
    /** Removes a former friend. A response that is still pending can't bring them back. */
    removeFromFriendList(friendId: string): void {
      friendGuard.cancel()
      friendList.value = friendList.value.filter((friend) => friend.id !== friendId)
    },
    updateFriend(friendId: string, fields: Partial<User>): void {
      if (!isInFriendList(friendId)) return
      friendList.value = friendList.value.map((friend) => (friend.id === friendId ? { ...friend, ...fields } : friend))
    },
    resetState,
  }
})
