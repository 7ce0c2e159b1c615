import { computed, ref, shallowRef } from 'vue'
import { UserApi } from '@/api/UserApi'
import { messageError, messageWarning } from '@/constants/toasts'
import type { User } from '@/types'

interface Options {
  /** Leaves out people of every answer, and of the one that is shown when its rule changes. */
  filterResults?: (users: User[]) => User[]
  /** What is said when there is nothing to search for. */
  keywordRequiredMessage?: string
  searchFailedMessage?: string
}

/** Finds people on the server, one of whom can be chosen. */
export function useRemoteUserSearch(options: () => Options) {
  const keyword = ref('')
  const found = shallowRef<User[]>([])
  const selectedId = ref('')
  const isSearching = ref(false)
  const hasSearched = ref(false)
  /** Only its answer is shown. */
  let latest = 0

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
      const own = ++latest
      isSearching.value = true
      hasSearched.value = true
      try {
        const users = (await UserApi.search(text)) ?? []
        if (own === latest) show(users)
      } catch (error) {
        console.error('People not found:', error)
        if (own !== latest) return
        show([])
        if (searchFailedMessage) messageError(searchFailedMessage)
      } finally {
        if (own === latest) isSearching.value = false
      }
    },
    reset(): void {
      latest += 1
      keyword.value = ''
      show([])
      isSearching.value = false
      hasSearched.value = false
    },
  }
}
