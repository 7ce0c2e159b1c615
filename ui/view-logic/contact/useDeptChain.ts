/*
 * Loads the chain of parents for a department id and starts over whenever the id changes. The old
 * chain is cleared at once, so a slow or failed request leaves it empty and never shows the
 * parents of another department.
 */
import { shallowRef, watch } from 'vue'
import { DeptApi } from '@/api/DeptApi'
import type { DeptAncestor } from '@/types'
import { createLatestGuard } from '@/utils/async'

/** A missing department is absent, "" or "null". */
const isDeptId = (id: string | null | undefined): id is string => !!id && id !== 'null'

/**
 * The first entry of each id wins, with the name as the key if the id is empty. Entries with
 * neither are dropped.
 */
function withoutRepeats(depts: readonly DeptAncestor[]): DeptAncestor[] {
  const byKey = new Map<string, DeptAncestor>()
  for (const dept of depts) {
    const key = dept.id || dept.name
    if (key && !byKey.has(key)) byKey.set(key, dept)
  }
  return [...byKey.values()]
}

/** A person's department and its parents, from the organisation down. */
export function useDeptChain(deptId: () => string | undefined) {
  const deptChain = shallowRef<readonly DeptAncestor[]>([])
  const guard = createLatestGuard()
  watch(
    deptId,
    async (id) => {
      // Cancelled before the id is checked, since a pending answer could otherwise fill the chain
      // after the id has become empty.
      guard.cancel()
      deptChain.value = []
      if (!isDeptId(id)) return
      const isCurrent = guard.start()
      try {
        const depts = (await DeptApi.parent(id)) ?? []
        if (isCurrent()) deptChain.value = withoutRepeats(depts)
      } catch (error) {
        console.error('Departments of a person not loaded:', error)
      }
    },
    { immediate: true },
  )
  return { deptChain }
}
