import { nextTick } from 'vue'

/** Runs a change that removes a row. If the row had the focus, the next row gets it. */
export async function keepFocusInList(list: Element | null | undefined, change: () => Promise<unknown>): Promise<void> {
  const place = [...(list?.children ?? [])].findIndex((row) => row.contains(document.activeElement))
  await change()
  await nextTick()
  const { activeElement, body } = document
  const next = list?.children[Math.min(place, list.children.length - 1)]
  const target = next?.matches('button') ? next : next?.querySelector('button')
  if (activeElement === body && target instanceof HTMLElement) target.focus({ preventScroll: true })
}
