import { nextTick, onActivated, type Ref, ref, watch } from 'vue'
import { CONTACT_ROW_HEIGHT } from '@/constants/layout'
import { useRowKeys } from './useRowKeys'
import { useWindowedRows } from './useWindowedRows'

interface Options<T> {
  items: Readonly<Ref<readonly T[]>>
  /** The keyword by which the items are filtered. */
  keyword?: Readonly<Ref<string>>
  /** The open or selected item. */
  openId: Readonly<Ref<string | undefined>>
  scroller: Readonly<Ref<HTMLElement | undefined>>
  list?: Readonly<Ref<HTMLElement | null>>
  /** In pixels. The default is the height of a `ContactRow`. */
  rowHeight?: number
}

/** The visible rows of a list pane. It scrolls to the open item, and rows keep their place when others come or go. */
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
