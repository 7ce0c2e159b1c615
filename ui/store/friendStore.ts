import { defineStore } from 'pinia'
import { computed, ref, shallowRef } from 'vue'
import { FriendApi } from '@/api/FriendApi'
import type { FriendRequest, User } from '@/types'
import { createAnswers, type RetryOptions, reloadUntilChanged } from '@/utils/answers'
import { useUserStore } from './userStore'

const requestKey = (list: readonly FriendRequest[]): string =>
  list
    .map(({ userId, friendId, state, createTime }) =>
      [userId, friendId, state, createTime].map((f) => f ?? '').join('|'),
    )
    .join('\n')

/** My friends, and the friend requests that wait for an answer. */
export const useFriendStore = defineStore('friend_store', () => {
  const friendList = shallowRef<User[]>([])
  const waitCheckList = shallowRef<FriendRequest[]>([])
  const sentList = shallowRef<FriendRequest[]>([])
  const isLoading = ref(false)
  const hasLoaded = ref(false)

  const friendMap = computed(() => new Map(friendList.value.map((friend) => [friend.id, friend])))
  const applicants = computed(() => new Set(waitCheckList.value.map((request) => request.userId)))
  const asked = computed(() => new Set(sentList.value.map((request) => request.friendId)))

  const friendAnswers = createAnswers()
  const waitCheckAnswers = createAnswers()
  const sentAnswers = createAnswers()
  let running: Promise<void> | undefined

  /** Loads the friends once; `force` loads them again, after a load that is under way. */
  async function loadData(force?: boolean): Promise<void> {
    if (force !== true) return running ?? (hasLoaded.value ? undefined : startLoad())
    await running?.catch(() => {}) // its own callers hear of the failure
    return startLoad()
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
    const mayUse = friendAnswers.ask()
    const friends = (await FriendApi.friends()) ?? []
    if (!mayUse()) return
    friendList.value = friends
    hasLoaded.value = true
    const { storeUser } = useUserStore()
    for (const { id, name, avatar, remark } of friends) storeUser(id, { name, avatar, remark })
  }

  async function loadWaitCheckList(): Promise<void> {
    const mayUse = waitCheckAnswers.ask()
    try {
      const list = await FriendApi.waitCheckList()
      if (mayUse()) waitCheckList.value = list ?? []
    } catch (error) {
      console.error('Friend requests not loaded:', error)
    }
  }

  async function loadSentList(): Promise<void> {
    const mayUse = sentAnswers.ask()
    try {
      const list = await FriendApi.sentList()
      if (mayUse()) sentList.value = list ?? []
    } catch (error) {
      console.error('Sent friend requests not loaded:', error)
    }
  }

  const isInFriendList = (userId: string): boolean => friendMap.value.has(userId)

  function resetState(): void {
    for (const answers of [friendAnswers, waitCheckAnswers, sentAnswers]) answers.drop()
    running = undefined
    for (const list of [friendList, waitCheckList, sentList]) list.value = []
    isLoading.value = false
    hasLoaded.value = false
  }

  return {
    friendList,
    waitCheckList,
    sentList,
    isLoading,
    hasLoaded,
    waitCheckCount: computed(() => waitCheckList.value.length),
    loadData,
    loadWaitCheckList,
    loadWaitCheckListWithRetry: (options?: RetryOptions): Promise<void> =>
      reloadUntilChanged(loadWaitCheckList, () => requestKey(waitCheckList.value), options),
    loadSentList,
    loadSentListWithRetry: (options?: RetryOptions): Promise<void> =>
      reloadUntilChanged(loadSentList, () => requestKey(sentList.value), { retryDelayMs: 200, ...options }),
    getFriend: (userId: string): User | undefined => friendMap.value.get(userId),
    isInFriendList,
    hasIncomingRequest: (applicantId: string): boolean => applicants.value.has(applicantId),
    hasSentRequest: (targetId: string): boolean => asked.value.has(targetId),
    async checkIsFriend(userId: string): Promise<boolean> {
      await loadData()
      return isInFriendList(userId) || (await FriendApi.isFriend(userId))
    },
    removeFromFriendList(friendId: string): void {
      friendList.value = friendList.value.filter((friend) => friend.id !== friendId)
    },
    updateFriend(friendId: string, fields: Partial<User>): void {
      if (!isInFriendList(friendId)) return
      friendList.value = friendList.value.map((friend) => (friend.id === friendId ? { ...friend, ...fields } : friend))
    },
    resetState,
  }
})
