/*
 * Keeps the list of join requests up to date and runs the answers to them. Loading is triggered at
 * the start, after a reconnect, when the group's waiting count changes and after each answer. The
 * visible list is the loaded one minus the ids in `settled`, so it doesn't depend on the order in
 * which answers and reloads finish. The user's own requests live in the group store and are only
 * reloaded from here.
 */
import { computed, ref, shallowReactive, shallowRef, watch } from 'vue'
import { useI18n } from 'vue-i18n'
import { GroupInviteApi } from '@/api/GroupInviteApi'
import { messageError, messageSuccess } from '@/constants/toasts'
import { useGroupStore } from '@/store/groupStore'
import { onReconnect } from '@/store/wsStore'
import type { GroupInvite } from '@/types'
import { coalesce, createLatestGuard } from '@/utils/async'
import { useRowActions } from '@/view-logic/list/useRowActions'
import { askToConfirm } from '@/view-logic/platform/askToConfirm'

const FAILED = 'group.invite.messages.operationFailed'

/** The join requests of a group, and the user's own requests for any group. */
export function useGroupInvites(groupId: string) {
  const { t } = useI18n()
  const groupStore = useGroupStore()
  const { isBusy, settle } = useRowActions()
  const guard = createLatestGuard()
  const invites = shallowRef<readonly GroupInvite[]>([])
  /** Answered requests. A response that is still pending can't bring them back. */
  const settled = shallowReactive(new Set<string>())
  const isLoading = ref(false)
  const hasFailed = ref(false)

  // Several triggers can ask for the list at about the same time, for instance an answer that also
  // changes the waiting count.
  const loadInviteList = coalesce(async () => {
    const isCurrent = guard.start()
    isLoading.value = true
    try {
      invites.value = (await GroupInviteApi.list(groupId)) ?? []
      hasFailed.value = false
    } catch (error) {
      console.error('Join requests not loaded:', error)
      // The previous requests stay in `invites`, so a failed reload doesn't empty the list.
      hasFailed.value = true
      if (isCurrent()) messageError(t('group.invite.messages.loadFailed'))
    } finally {
      isLoading.value = false
    }
  })
  function load(): void {
    void loadInviteList()
    void groupStore.loadSentList()
  }
  load()
  onReconnect(load)
  // The number changes when a request is made or withdrawn.
  watch(() => groupStore.waitCheckMap.get(groupId), loadInviteList)

  // Builds the handler for agreeing or refusing. The id is hidden only after the call succeeded,
  // and before the reloads, so the row disappears at once. With a and b loaded, answering a leaves
  // b, even if an older response still contains a.
  const createAnswer = (call: (id: string) => Promise<unknown>) => async (id: string) => {
    if (!(await settle(id, call, FAILED))) return
    settled.add(id)
    await Promise.all([groupStore.loadData(), loadInviteList()])
  }

  return {
    incoming: computed(() => invites.value.filter(({ id }) => !settled.has(id))),
    isLoading,
    hasFailed,
    isBusy,
    loadInviteList,
    agree: createAnswer((id) => GroupInviteApi.agree(id)),
    refuse: createAnswer((id) => GroupInviteApi.refuse(id)),
    async cancelSent(id: string): Promise<void> {
      const question = { title: t('group.invite.sent.cancelTitle'), text: t('group.invite.sent.cancelConfirm') }
      // The busy check comes first, so that no question is asked about a request already being
      // processed.
      if (isBusy(id) || !(await askToConfirm(question))) return
      if (!(await settle(id, (invite) => GroupInviteApi.cancel(invite), FAILED))) return
      messageSuccess(t('group.invite.sent.cancelSuccess'))
      await groupStore.loadSentList()
    },
  }
}
