import { storeToRefs } from 'pinia'
import { computed, watch } from 'vue'
import { useI18n } from 'vue-i18n'
import { FriendApi } from '@/api/FriendApi'
import { useFriendStore } from '@/store/friendStore'
import {
  buildPendingPairKeys,
  collapseHubFriendRequestLogs,
  filterHistoryLogs,
} from '@/store/services/friendRequestHistory'
import { refreshRequestLists } from '@/store/services/friendRequests'
import { useUserStore } from '@/store/userStore'
import type { FriendRequestLog } from '@/types'
import { getFriendRequestLogHubSummary, resolveFriendRequestLogPeerId } from './friendRequestLabels'
import { useFriendRequestLogs } from './useFriendRequestLogs'

/** The history of the user's friend requests, without those that are still pending. */
export function useFriendRequestsHub() {
  const { t } = useI18n()
  const { friendList, waitCheckList, sentList } = storeToRefs(useFriendStore())
  const userStore = useUserStore()
  const me = computed(() => userStore.user?.id)

  // Needed before the history shows: pending requests are filtered out of it.
  const lists = refreshRequestLists()
  const { logs, ...history } = useFriendRequestLogs(async (pageNum, pageSize) => {
    const [page] = await Promise.all([FriendApi.getMyFriendRequestLogs({ pageNum, pageSize }), lists])
    return page
  })
  void history.reload()
  // Every pushed change of a request or friendship reloads the friends, and so does a reconnect.
  watch(friendList, history.reload)

  const resolvePeerId = (log: FriendRequestLog): string => resolveFriendRequestLogPeerId(log, me.value)
  const resolvePeerDisplayName = (log: FriendRequestLog): string => userStore.getMapUser(resolvePeerId(log))?.name ?? ''

  return {
    ...history,
    shownLogs: computed(() => {
      const pending = buildPendingPairKeys(me.value, waitCheckList.value, sentList.value)
      return collapseHubFriendRequestLogs(filterHistoryLogs(logs.value, pending))
    }),
    resolvePeerId,
    resolveTitle: (log: FriendRequestLog): string =>
      getFriendRequestLogHubSummary(log, me.value, resolvePeerDisplayName(log), t),
  }
}
