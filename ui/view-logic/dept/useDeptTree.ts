/*
 * Turns the department tree into the rows of a scrollable list and handles clicks on them. The
 * tree is loaded as soon as the composable is called. `depts` is computed from the loaded tree and
 * the set of closed ids, so both a reload and `expand` lead to new rows. Those rows go to
 * `useListRows` together with the id in the route.
 */
import { computed, type Ref, ref, shallowReactive, shallowRef } from 'vue'
import { useRoute, useRouter } from 'vue-router'
import { DeptApi } from '@/api/DeptApi'
import type { Dept } from '@/types'
import { useListRows } from '@/view-logic/list/useListRows'
import { showApiErrorMessage } from '@/view-logic/platform/showApiErrorMessage'

/** The height of a `list-row` in pixels. */
const ROW_HEIGHT = 40

/**
 * One visible line of the tree. `depth` is 0 for a top department and grows by one per level.
 */
interface DeptRow {
  id: string
  label: string
  depth: number
  /** True if its children are shown. Undefined for a department without children. */
  isExpanded?: boolean
}

/** The department tree as a flat list, with the children below their parent. */
export function useDeptTree(scroller: Readonly<Ref<HTMLElement | undefined>>) {
  const route = useRoute()
  const router = useRouter()
  const tree = shallowRef<readonly Dept[]>([])
  const isLoading = ref(false)
  const hasFailed = ref(false)
  // Holds the closed departments, not the open ones, so everything starts expanded. The ids
  // survive a reload of the tree.
  const closed = shallowReactive(new Set<string>())
  const openId = computed(() => String(route.params.id ?? ''))

  // Walks depth first. A with the children B and C gives A at depth 0, then B and C at depth 1;
  // with A in `closed`, only A is left, with `isExpanded` false.
  const list = (nodes: readonly Dept[], depth = 0): DeptRow[] =>
    nodes.flatMap(({ id, label, children }) => {
      if (!children?.length) return { id, label, depth }
      const isExpanded = !closed.has(id)
      return [{ id, label, depth, isExpanded }, ...(isExpanded ? list(children, depth + 1) : [])]
    })
  const depts = computed(() => list(tree.value))

  async function load(): Promise<void> {
    isLoading.value = true
    try {
      tree.value = (await DeptApi.list()) ?? []
      hasFailed.value = false
    } catch (error) {
      console.error('Departments not loaded:', error)
      // The tree isn't touched here, so a failed reload leaves the earlier departments in the
      // list.
      hasFailed.value = true
      showApiErrorMessage(error, 'userSelect.messages.loadDeptFailed')
    } finally {
      isLoading.value = false
    }
  }
  void load()

  // Without `wanted` the row toggles; with it the row gets that state, whatever it was before.
  // Rows without children are ignored.
  function expand({ id, isExpanded }: DeptRow, wanted = !isExpanded): void {
    if (isExpanded === undefined) return
    if (wanted) closed.delete(id)
    else closed.add(id)
  }

  return {
    ...useListRows({ items: depts, openId, scroller, rowHeight: ROW_HEIGHT }),
    openId,
    isLoading,
    hasFailed,
    load,
    expand,
    // Only a department without children opens a page. A click on a parent just expands or closes
    // it.
    choose(dept: DeptRow): void {
      if (dept.isExpanded === undefined) void router.push({ name: 'dept', params: { id: dept.id } })
      else expand(dept)
    },
  }
}
