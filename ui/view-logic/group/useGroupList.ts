import { storeToRefs } from 'pinia'
import { computed, onMounted, type Ref } from 'vue'
import { useRoute, useRouter } from 'vue-router'
import { useGroupStore } from '@/store/groupStore'
import type { Group } from '@/types'
import { keywordFilter } from '@/view-logic/list/keywordFilter'
import { useListRows } from '@/view-logic/list/useListRows'

interface Options {
  keyword: Readonly<Ref<string>>
  scroller: Readonly<Ref<HTMLElement | undefined>>
}

/** The group list beside the detail pages. */
export function useGroupList({ keyword, scroller }: Options) {
  const route = useRoute()
  const router = useRouter()
  const groupStore = useGroupStore()
  const { groupList, hasFailed } = storeToRefs(groupStore)
  const found = computed(() => keywordFilter(groupList.value, keyword.value))
  /** The group whose details, settings or join requests are open. */
  const openId = computed(() => String(route.params.id ?? route.query.id ?? ''))
  onMounted(groupStore.loadData)

  return {
    ...useListRows({ items: found, keyword, openId, scroller }),
    openId,
    /** True if loading failed and there is no earlier list to show. */
    hasFailed: computed(() => hasFailed.value && !groupList.value.length),
    foundNothing: computed(() => !!groupList.value.length && !found.value.length),
    load: groupStore.loadData,
    waitingIn: ({ id }: Group): number | undefined => groupStore.waitCheckMap.get(id),
    open: ({ id }: Group): unknown => router.push({ name: 'group', params: { id } }),
  }
}
