/*
 * Joins the friend store, the keyword search and the row handling for the list. Friends pass from
 * the store through the search into useListRows, while the open row follows from the route.
 * Loading starts on mounting, and load is also returned so that it can be called again.
 */
import { storeToRefs } from 'pinia'
import { computed, onMounted, type Ref } from 'vue'
import { useRoute, useRouter } from 'vue-router'
import { useFriendStore } from '@/store/friendStore'
import { displayInFriendContext } from '@/store/services/displayName'
import type { User } from '@/types'
import { useKeywordSearch } from '@/view-logic/list/useKeywordSearch'
import { useListRows } from '@/view-logic/list/useListRows'

interface Options {
  scroller: Readonly<Ref<HTMLElement | undefined>>
  /** The element around the rows. Other content may be above it. */
  list: Readonly<Ref<HTMLElement | null>>
}

/** The friend list beside the detail pages. */
export function useFriendList({ scroller, list }: Options) {
  const route = useRoute()
  const router = useRouter()
  const friendStore = useFriendStore()
  // The refs keep the link to the store; plain destructuring would copy the current values.
  const { friendList, keyword, hasLoaded, isLoading } = storeToRefs(friendStore)
  const found = useKeywordSearch({
    items: friendList,
    keyword,
    // The search looks at the name shown in a friend context.
    keysOf: (friend) => [displayInFriendContext(friend)],
  })
  /** The friend whose profile or request history is open. */
  const openId = computed(() => String(route.params.id ?? route.params.friendId ?? ''))

  // A rejection ends here in the log, so callers need no catch of their own.
  const load = (): Promise<void> =>
    friendStore.loadData().catch((error: unknown) => console.error('Friends not loaded:', error))
  onMounted(load)

  // An empty friend list does not count as a search without matches. A failure is derived from the
  // store's flags: nothing has loaded and no load is running.
  return {
    ...useListRows({ items: found, keyword, openId, scroller, list }),
    openId,
    foundNothing: computed(() => !!friendList.value.length && !found.value.length),
    hasFailed: computed(() => !hasLoaded.value && !isLoading.value),
    load,
    open: ({ id }: User): unknown => router.push({ name: 'user', params: { id } }),
  }
}
