import { computed, type Ref, ref } from 'vue'

/** One stop for the Tab key in a list of any length; from there the arrow keys go from row to row. */
export function useRowKeys(
  rows: Readonly<Ref<readonly { id: string }[]>>,
  preferred: Readonly<Ref<string | undefined>>,
) {
  const focused = ref<string>()
  const tabStop = computed(() => {
    const ids = rows.value.map(({ id }) => id)
    return [focused.value, preferred.value].find((id) => id && ids.includes(id)) ?? ids[0]
  })

  function onFocus({ currentTarget: row }: FocusEvent): void {
    if (row instanceof HTMLElement) focused.value = row.dataset.id
  }

  function onKeydown(event: KeyboardEvent): void {
    const { key, currentTarget: row } = event
    if (!(row instanceof HTMLElement) || (key !== 'ArrowDown' && key !== 'ArrowUp')) return
    event.preventDefault()
    const next = key === 'ArrowDown' ? row.nextElementSibling : row.previousElementSibling
    if (!(next instanceof HTMLElement)) return
    next.focus({ preventScroll: true })
    next.scrollIntoView({ block: 'nearest' })
  }

  return {
    /** What a row needs beside its `data-id`. */
    rowKeys: (id: string) => ({ tabindex: id === tabStop.value ? 0 : -1, onFocus, onKeydown }),
  }
}
