import { computed, onScopeDispose, reactive, ref, shallowReactive, watch } from 'vue'
import { useUserStore } from '@/store/userStore'
import { createLatestGuard } from '@/utils/async'
import { now } from '@/utils/now'
import { useSearchedList } from '@/view-logic/list/useSearchedList'
import { MeetingApi } from '../api/MeetingApi'
import { buildMeetingListItems, type MeetingListItem, participantsOf } from '../utils/meetingItems'
import { type MeetingTime, mapTimeRange, matchTimeRange } from '../utils/meetingStatus'
import { onMeetingClosed } from './meetingListeners'

async function resolveHostName(userId: string): Promise<string> {
  const { userMap, fetchUser } = useUserStore()
  try {
    return userMap.get(userId)?.name || (await fetchUser(userId)).name || userId
  } catch {
    // The store has logged the reason.
    return userId
  }
}

/** Loads the participants of meetings that came without them in the search results. */
async function hydrateParticipants(items: readonly MeetingListItem[], signal: AbortSignal): Promise<void> {
  const lacking = items.filter(({ id, participants }) => id && !participants?.length)
  await Promise.all(
    lacking.map(async (item) => {
      try {
        item.participants = participantsOf(await MeetingApi.get(item.id, signal))
      } catch (error) {
        if (!signal.aborted) console.warn('Participants not loaded:', item.id, error)
      }
    }),
  )
}

export type MeetingList = ReturnType<typeof useMeetingList>

/** The user's meetings, page by page: upcoming and running ones, or past ones. */
export function useMeetingList(endStatus: 'unfinished' | 'finished') {
  // The layout may refresh the schedule after it has unmounted.
  const isMounted = createLatestGuard().start()
  const keyword = ref('')

  // Stop loading participants when another page is shown.
  let faces = new AbortController()
  onScopeDispose(() => faces.abort())

  const pages = useSearchedList({
    start: () => ({ days: 'today' as MeetingTime }),
    async fetchPage({ days }, pageNum, pageSize) {
      faces.abort()
      faces = new AbortController()
      const { signal } = faces
      const timeRange = days === 'all' ? undefined : mapTimeRange(days)
      const { records, total } = await MeetingApi.search({ endStatus, timeRange, pageNum, pageSize })
      const items = await buildMeetingListItems(records ?? [], resolveHostName)
      const rows = items.map((item) => shallowReactive(item))
      void hydrateParticipants(rows, signal)
      return { records: rows, total: total ?? rows.length }
    },
  })

  async function refresh(): Promise<void> {
    if (isMounted()) await pages.reload()
  }
  void refresh()
  onMeetingClosed(refresh)
  // The filters "Today", "This week" and "This month" mean other days now.
  watch(() => now.value.toDateString(), refresh)

  const word = computed(() => keyword.value.trim().toLowerCase())
  const isFound = ({ title, host }: MeetingListItem): boolean =>
    [title, host].some((text) => text.toLowerCase().includes(word.value))

  return reactive({
    pages,
    keyword,
    /** Filters only the current page by the keyword. */
    filteredItems: computed(() =>
      pages.list.filter((item) => matchTimeRange(pages.queryParams.days, item.startTime) && isFound(item)),
    ),
    refresh,
    selectFilter(days: MeetingTime): void {
      pages.queryParams.days = days
      pages.handleQuery()
    },
  })
}
