import { useElementSize } from '@vueuse/core'
import { computed, type Ref } from 'vue'
import { useRowKeys } from './useRowKeys'
import { useWindowedRows } from './useWindowedRows'

interface Options<T> {
  items: Readonly<Ref<readonly T[]>>
  /** The minimum width of a cell in pixels. Cells grow to fill the row. */
  cellWidth: number
  rowHeight: number
  scroller: Readonly<Ref<HTMLElement | undefined>>
  grid: Readonly<Ref<HTMLElement | null>>
}

/** Renders only the visible cells of a long grid. */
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
