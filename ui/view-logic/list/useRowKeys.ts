import { computed, type Ref, ref } from 'vue'

/** Keyboard navigation: Tab reaches a list or grid once, the arrow keys move inside it. */
export function useRowKeys(
  rows: Readonly<Ref<readonly { id: string }[]>>,
  preferred?: Readonly<Ref<string | undefined>>,
  columns: Readonly<Ref<number>> = ref(1),
) {
  const focused = ref<string>()
  const tabStop = computed(() => {
    const ids = rows.value.map(({ id }) => id)
    return [focused.value, preferred?.value].find((id) => id && ids.includes(id)) ?? ids[0]
  })

  function onFocus({ currentTarget: row }: FocusEvent): void {
    if (row instanceof HTMLElement) focused.value = row.dataset.id
  }

  function stepOf(key: string): number {
    if (key === 'ArrowDown') return columns.value
    if (key === 'ArrowUp') return -columns.value
    return columns.value > 1 ? Number(key === 'ArrowRight') - Number(key === 'ArrowLeft') : 0
  }

  function onKeydown(event: KeyboardEvent): void {
    const { key, currentTarget: row } = event
    const step = stepOf(key)
    if (!(row instanceof HTMLElement) || !step) return
    event.preventDefault()
    const all = [...(row.parentElement?.children ?? [])]
    const next = all[all.indexOf(row) + step]
    if (!(next instanceof HTMLElement)) return
    next.focus({ preventScroll: true })
    next.scrollIntoView({ block: 'nearest' })
  }

  return {
    /** Attributes and listeners for a row, which also needs a `data-id`. */
    rowKeys: (id: string) => ({ tabindex: id === tabStop.value ? 0 : -1, onFocus, onKeydown }),
  }
}
