import { nextTick, onActivated, type Ref, ref, watch } from 'vue'
import { CONTACT_ROW_HEIGHT } from '@/constants/layout'
import { useRowKeys } from './useRowKeys'
import { useWindowedRows } from './useWindowedRows'

interface Options<T> {
  items: Readonly<Ref<readonly T[]>>
  /** What has picked out the items. */
  keyword?: Readonly<Ref<string>>
  /** Or the chosen one, where one is chosen. */
  openId: Readonly<Ref<string | undefined>>
  scroller: Readonly<Ref<HTMLElement | undefined>>
  list?: Readonly<Ref<HTMLElement | null>>
  /** That of a `ContactRow` unless told otherwise. */
  rowHeight?: number
}

/** The rows of a list pane: the open one is in sight, and nothing jumps when others come and go. */
export function useListRows<T extends { id: string }>({
  items,
  keyword = ref(''),
  openId,
  rowHeight = CONTACT_ROW_HEIGHT,
  ...place
}: Options<T>) {
  const { rows, style, keepInPlace, reveal } = useWindowedRows({ items, rowHeight, ...place })
  const { rowKeys } = useRowKeys(rows, openId)

  const placeOfOpen = (): number => items.value.findIndex(({ id }) => id === openId.value)
  async function revealOpen(): Promise<void> {
    await nextTick()
    reveal(placeOfOpen())
  }

  watch(openId, revealOpen)
  let shownKeyword = keyword.value
  watch(
    items,
    (now, before) => {
      const isSameSearch = keyword.value === shownKeyword
      shownKeyword = keyword.value
      if (isSameSearch && before.length && keepInPlace(now, before)) return
      reveal(keyword.value.trim() ? 0 : Math.max(0, placeOfOpen()))
    },
    { flush: 'post' },
  )
  onActivated(revealOpen)

  return { rows, style, rowKeys, revealOpen }
}
