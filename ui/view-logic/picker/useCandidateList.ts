import { onScopeDispose, ref, shallowRef } from 'vue'
import type { User, UserSelectItem } from '@/types'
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
  /** What was listed before is still true when this fails. */
  keepsList?: boolean
}

export type CandidateList = ReturnType<typeof useCandidateList>

/** The one list that all tabs fill. Only the newest load may: from the others, the user has gone on to another list. */
export function useCandidateList({ isCandidate, cacheUsers }: Options) {
  const userList = shallowRef<readonly UserSelectItem[]>([])
  const isLoading = ref(false)
  const hasFailed = ref(false)
  let newest = 0

  function startLoad(): () => boolean {
    newest += 1
    const own = newest
    isLoading.value = false
    hasFailed.value = false
    return () => own === newest
  }
  onScopeDispose(startLoad)

  function setUserListWithCache(users: readonly UserSelectItem[]): void {
    userList.value = users.filter(isCandidate)
    cacheUsers(userList.value)
  }

  return {
    userList,
    isLoading,
    hasFailed,

    show(users: readonly UserSelectItem[]): void {
      startLoad()
      setUserListWithCache(users)
    },

    /** Until the answer is there, the list stays as it is. */
    async load({ source, request, onLoaded, onFailed, keepsList }: Load): Promise<void> {
      const isNewest = startLoad()
      isLoading.value = true
      try {
        const users = (await request) ?? []
        if (!isNewest()) return
        setUserListWithCache(users.map((user) => createSelectItemFromUser(user, source)))
        onLoaded?.()
      } catch (error) {
        console.warn('Users not loaded:', error)
        if (!isNewest()) return
        hasFailed.value = true
        if (!keepsList) setUserListWithCache([])
        onFailed(error)
      } finally {
        if (isNewest()) isLoading.value = false
      }
    },
  }
}
