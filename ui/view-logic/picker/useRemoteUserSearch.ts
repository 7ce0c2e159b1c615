import { computed, ref, shallowRef } from 'vue'
import { UserApi } from '@/api/UserApi'
import { messageError, messageWarning } from '@/constants/toasts'
import type { User } from '@/types'
import { createLatestGuard } from '@/utils/async'

interface Options {
  /** Filters the results. Runs again when its reactive dependencies change. */
  filterResults?: (users: User[]) => User[]
  /** Warning for an empty search field. */
  keywordRequiredMessage?: string
  searchFailedMessage?: string
}

/** Searches users on the server. One of them can be selected. */
export function useRemoteUserSearch(options: () => Options) {
  const keyword = ref('')
  const found = shallowRef<User[]>([])
  const selectedId = ref('')
  const isSearching = ref(false)
  const hasSearched = ref(false)
  const guard = createLatestGuard()

  const results = computed(() => options().filterResults?.(found.value) ?? found.value)
  function show(users: User[]): void {
    found.value = users
    selectedId.value = results.value[0]?.id ?? ''
  }

  return {
    keyword,
    results,
    selectedId,
    isSearching,
    hasSearched,
    chosen: computed(() => results.value.find(({ id }) => id === selectedId.value)),
    async search(): Promise<void> {
      const text = keyword.value.trim()
      const { keywordRequiredMessage, searchFailedMessage } = options()
      if (!text) {
        if (keywordRequiredMessage) messageWarning(keywordRequiredMessage)
        return
      }
      guard.cancel()
      const isCurrent = guard.start()
      isSearching.value = true
      hasSearched.value = true
      try {
        const users = (await UserApi.search(text)) ?? []
        if (isCurrent()) show(users)
      } catch (error) {
        console.error('People not found:', error)
        if (!isCurrent()) return
        show([])
        if (searchFailedMessage) messageError(searchFailedMessage)
      } finally {
        if (isCurrent()) isSearching.value = false
      }
    },
    reset(): void {
      guard.cancel()
      keyword.value = ''
      show([])
      isSearching.value = false
      hasSearched.value = false
    },
  }
}
