import { ref, shallowRef } from 'vue'
import type { User, UserSelectItem } from '@/types'
import { createLatestGuard } from '@/utils/async'
import { createSelectItemFromUser } from './selectItems'

interface Options {
  isCandidate: (user: UserSelectItem) => boolean
  cacheUsers: (users: readonly UserSelectItem[]) => void
}

interface Load {
  source: UserSelectItem['__source']
  request: Promise<readonly User[] | null>
  onLoaded?: () => void
  onFailed: (error: unknown) => void
  /** Keeps the previous list if the load fails. */
  keepsList?: boolean
}

export type CandidateList = ReturnType<typeof useCandidateList>

/** The list of candidates, which all tabs share. Only the latest load may change it. */
export function useCandidateList({ isCandidate, cacheUsers }: Options) {
  const userList = shallowRef<readonly UserSelectItem[]>([])
  const isLoading = ref(false)
  const hasFailed = ref(false)
  const guard = createLatestGuard()

  function cancelLoad(): void {
    guard.cancel()
    isLoading.value = false
    hasFailed.value = false
  }

  function setUserListWithCache(users: readonly UserSelectItem[]): void {
    userList.value = users.filter(isCandidate)
    cacheUsers(userList.value)
  }

  return {
    userList,
    isLoading,
    hasFailed,

    show(users: readonly UserSelectItem[]): void {
      cancelLoad()
      setUserListWithCache(users)
    },

    /** The current list stays until the response arrives. */
    async load({ source, request, onLoaded, onFailed, keepsList }: Load): Promise<void> {
      cancelLoad()
      const isCurrent = guard.start()
      isLoading.value = true
      try {
        const users = (await request) ?? []
        if (!isCurrent()) return
        setUserListWithCache(users.map((user) => createSelectItemFromUser(user, source)))
        onLoaded?.()
      } catch (error) {
        console.warn('Users not loaded:', error)
        if (!isCurrent()) return
        hasFailed.value = true
        if (!keepsList) setUserListWithCache([])
        onFailed(error)
      } finally {
        if (isCurrent()) isLoading.value = false
      }
    },
  }
}
