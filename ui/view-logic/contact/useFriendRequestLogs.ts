import { computed, ref, shallowRef } from 'vue'
import type { FriendRequestLog, Page } from '@/types'
import { createAnswers, createMergedRun } from '@/utils/answers'
import { showApiErrorMessage } from '@/view-logic/platform/showApiErrorMessage'
import { useIsShown } from '@/view-logic/platform/useIsShown'

const DEFAULT_PAGE_SIZE = 20

type FetchPage = (pageNum: number, pageSize: number) => Promise<Page<FriendRequestLog>>

/** A history of friend requests, newest first, as far as the user has asked for it. */
export function useFriendRequestLogs(fetchPage: FetchPage, { pageSize = DEFAULT_PAGE_SIZE } = {}) {
  const logs = shallowRef<readonly FriendRequestLog[]>([])
  const total = ref(0)
  const received = ref(0)
  const loading = ref(false)
  const loadingMore = ref(false)
  const hasFailed = ref(false)
  const hasMore = computed(() => received.value < total.value)
  const answers = createAnswers()
  let pages = 0
  const isShown = useIsShown()

  async function load(pageNum: number): Promise<void> {
    const mayUse = answers.ask()
    try {
      const page = await fetchPage(pageNum, pageSize)
      if (!mayUse()) return
      const records = page.records ?? []
      const before = pageNum > 1 ? logs.value : []
      // What has happened since pushes rows that are known onto the next page.
      const known = new Set(before.map(({ id }) => id))
      logs.value = [...before, ...records.filter(({ id }) => !known.has(id))]
      received.value = records.length + (pageNum > 1 ? received.value : 0)
      total.value = page.total ?? 0
      pages = pageNum
      hasFailed.value = false
    } catch (error) {
      console.error('Request history not loaded:', error)
      if (!isShown()) return
      hasFailed.value = true
      showApiErrorMessage(error, 'friend.requestLogs.loadFailed')
    }
  }

  return {
    logs,
    total,
    loading,
    loadingMore,
    hasMore,
    hasFailed,
    /** Loads the first page again; the rows stay until it is there. */
    reload: createMergedRun(async () => {
      loading.value = true
      await load(1)
      loading.value = false
    }),
    async loadMore(): Promise<void> {
      if (!hasMore.value || loading.value || loadingMore.value) return
      loadingMore.value = true
      await load(pages + 1)
      loadingMore.value = false
    },
  }
}
