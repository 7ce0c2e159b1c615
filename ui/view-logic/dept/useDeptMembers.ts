/*
 * Loads a department's members in one or two steps and reports the progress as flags. Both `load`
 * and `loadAll` go through `fetchMembers`, which replaces the whole list and derives from its
 * length whether more may exist. The single `state` ref feeds the computed flags, while
 * `isLoadingAll` covers the second step separately.
 */
import { computed, ref, shallowRef } from 'vue'
import { DeptApi } from '@/api/DeptApi'
import type { User } from '@/types'
import { createLatestGuard } from '@/utils/async'
import { showApiErrorMessage } from '@/view-logic/platform/showApiErrorMessage'

const FIRST_MEMBERS = 50

/** The members of a department: the first 50 at once, all others on request. */
export function useDeptMembers(deptId: string) {
  const members = shallowRef<readonly User[]>([])
  const state = ref<'loading' | 'some' | 'all' | 'failed'>('loading')
  const isLoadingAll = ref(false)
  const guard = createLatestGuard()

  // A list shorter than requested is complete: 37 of 50 gives 'all'. Exactly 50 gives 'some', even
  // if the department has no further member.
  async function fetchMembers(size: number): Promise<void> {
    const isCurrent = guard.start()
    try {
      members.value = (await DeptApi.users(deptId, 1, size)) ?? []
      // The server doesn't return a total.
      state.value = members.value.length < size ? 'all' : 'some'
    } catch (error) {
      console.error('Members of a department not loaded:', error)
      // Only a failed first load counts as 'failed'. After a failed `loadAll` the state stays
      // 'some', so the shown members remain and the user can ask again.
      if (state.value === 'loading') state.value = 'failed'
      if (isCurrent()) showApiErrorMessage(error, 'userSelect.messages.loadDeptUsersFailed')
    }
  }

  function load(): Promise<void> {
    state.value = 'loading'
    return fetchMembers(FIRST_MEMBERS)
  }

  async function loadAll(): Promise<void> {
    // Ignores a second request while the first is running.
    if (isLoadingAll.value) return
    isLoadingAll.value = true
    await fetchMembers(DeptApi.everybody)
    isLoadingAll.value = false
  }

  return {
    members,
    isLoading: computed(() => state.value === 'loading'),
    hasFailed: computed(() => state.value === 'failed'),
    hasMore: computed(() => state.value === 'some'),
    isLoadingAll,
    load,
    loadAll,
  }
}
