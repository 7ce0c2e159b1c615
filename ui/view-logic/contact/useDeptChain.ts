import { shallowRef, watch } from 'vue'
import { DeptApi } from '@/api/DeptApi'
import type { DeptAncestor } from '@/types'

/** The server writes a missing department in every way. */
const isDeptId = (id: string | null | undefined): id is string => !!id && id !== 'null'

function withoutRepeats(depts: readonly DeptAncestor[]): DeptAncestor[] {
  const byKey = new Map<string, DeptAncestor>()
  for (const dept of depts) {
    const key = dept.id || dept.name
    if (key && !byKey.has(key)) byKey.set(key, dept)
  }
  return [...byKey.values()]
}

/** The departments somebody belongs to, from the whole organisation down to their own. */
export function useDeptChain(deptId: () => string | undefined) {
  const deptChain = shallowRef<readonly DeptAncestor[]>([])
  watch(
    deptId,
    async (id, _, onCleanup) => {
      let isWanted = true
      onCleanup(() => {
        isWanted = false
      })
      deptChain.value = []
      if (!isDeptId(id)) return
      try {
        const depts = (await DeptApi.parent(id)) ?? []
        if (isWanted) deptChain.value = withoutRepeats(depts)
      } catch (error) {
        console.error('Departments of a person not loaded:', error)
      }
    },
    { immediate: true },
  )
  return { deptChain }
}
