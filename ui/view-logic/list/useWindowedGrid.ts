import { useElementSize } from '@vueuse/core'
import { computed, type Ref } from 'vue'
import { useRowKeys } from './useRowKeys'
import { useWindowedRows } from './useWindowedRows'

interface Options<T> {
  items: Readonly<Ref<readonly T[]>>
  /** Pixels that a cell needs at least; it gets its share of what is left. */
  cellWidth: number
  rowHeight: number
  scroller: Readonly<Ref<HTMLElement | undefined>>
  /** The element around the cells. */
  grid: Readonly<Ref<HTMLElement | null>>
}

/** Of many equally big cells in as many columns as there is room for, those in sight. */
export function useWindowedGrid<T extends { id: string }>({ items, cellWidth, grid, ...place }: Options<T>) {
  const { width } = useElementSize(grid)
  const columns = computed(() => Math.max(1, Math.floor(width.value / cellWidth)))
  const lines = computed(() =>
    Array.from({ length: Math.ceil(items.value.length / columns.value) }, (_, line) => {
      const cells = items.value.slice(line * columns.value, (line + 1) * columns.value)
      return { id: cells[0]?.id ?? '', cells }
    }),
  )
  const { rows, style } = useWindowedRows({ items: lines, list: grid, ...place })
  const cells = computed(() => rows.value.flatMap((line) => line.cells))
  const { rowKeys } = useRowKeys(cells, undefined, columns)

  return {
    cells,
    cellKeys: rowKeys,
    style: computed(() => ({
      ...style.value,
      display: 'grid',
      gridTemplateColumns: `repeat(${columns.value}, minmax(0, 1fr))`,
      gridAutoRows: `${place.rowHeight}px`,
    })),
  }
}
