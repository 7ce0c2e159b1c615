import { watchDebounced } from '@vueuse/core'
import { computed, ref, shallowRef } from 'vue'
import { CollectApi, type CollectQuery } from '@/api/CollectApi'
import { resolveApiErrorMessage } from '@/api/TiqApiError'
import { listMessageTypes } from '@/constants/messageTypes'
import { hasText, hookTranslate } from '@/locales'
import { rememberCollectSourceIds } from '@/store/services/collectedMessages'
import type { Collect, Page } from '@/types'
import { parseCollectExtendObject } from '@/utils/collects'
import { useGrowingList } from '@/view-logic/list/useGrowingList'
import { useKeywordSearch } from '@/view-logic/list/useKeywordSearch'
import { showApiErrorMessage } from '@/view-logic/platform/showApiErrorMessage'

const SEARCH_DELAY_MS = 300
const FAILED = 'errors.api.default'

interface CollectMenu extends Pick<CollectQuery, 'type' | 'scope'> {
  key: string
  icon: string
}

const ALL: CollectMenu = { key: 'all', icon: 'icon-t-quanbu' }

export const menuConfig: readonly CollectMenu[] = [
  ALL,
  { key: 'note', icon: 'icon-t-24gl-fileText', scope: 'note' },
  { key: 'fromChat', icon: 'icon-t-liaotian', scope: 'chat' },
  ...listMessageTypes().flatMap(([type, { filterIcon: icon }]) => (icon ? { key: type, icon, type } : [])),
]

/** The filters of the loaded list. */
interface Search {
  menu: CollectMenu
  keyword: string
  /** The server found nothing: the loaded favourites are searched here, by pinyin too. */
  isLocal: boolean
}

interface Answer extends Page<Collect> {
  search: Search
}

async function ask(search: Search, current: number): Promise<Answer> {
  const { menu, keyword, isLocal } = search
  const { type, scope } = menu
  return { ...(await CollectApi.listPage({ type, scope, keyword: isLocal ? '' : keyword, current })), search }
}

function keysOf({ content, extend }: Collect): string[] {
  const { fileName, title } = parseCollectExtendObject(extend)
  return [content, fileName ?? title].flatMap((key) => (typeof key === 'string' ? key : []))
}

/** The user's favourites, filtered by kind and keyword. */
export function useCollects() {
  const menu = shallowRef(ALL)
  const keyword = ref('')
  const search = shallowRef<Search>({ menu: ALL, keyword: '', isLocal: false })

  async function fetchPage(current: number): Promise<Answer> {
    // "Load more" uses the filters of the loaded list, not the text being typed.
    if (current > 1) return ask(search.value, current)
    const asked: Search = { menu: menu.value, keyword: keyword.value.trim(), isLocal: false }
    const answer = await ask(asked, 1)
    return asked.keyword && !answer.total ? ask({ ...asked, isLocal: true }, 1) : answer
  }

  const { rows, failure, reload, ...list } = useGrowingList(fetchPage, {
    onLoaded(answer) {
      search.value = answer.search
      rememberCollectSourceIds(rows.value)
    },
    onError(error) {
      console.error('Favourites not loaded:', error)
      // The page itself shows why the first load failed.
      if (error !== failure.value) showApiErrorMessage(error, FAILED)
    },
  })

  void reload()
  watchDebounced(keyword, reload, { debounce: SEARCH_DELAY_MS })

  return {
    ...list,
    menu,
    keyword,
    search,
    reload,
    filteredCollects: useKeywordSearch({
      items: rows,
      keyword: computed(() => (search.value.isLocal ? search.value.keyword : '')),
      keysOf,
    }),
    failureText: computed(() => resolveApiErrorMessage(failure.value, hookTranslate, hasText, FAILED)),
    choose(key: string): void {
      menu.value = menuConfig.find((entry) => entry.key === key) ?? ALL
      void reload()
    },
  }
}
