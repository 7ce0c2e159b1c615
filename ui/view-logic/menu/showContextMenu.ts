import { mountModalApp } from '@/view-logic/platform/mountModalApp'
import ContextMenu from './ContextMenu.vue'

export interface ContextMenuEntry {
  label: string
  onClick(): unknown
}

let close = (): void => {}

/** Call it when what the menu was opened on is replaced. */
export const closeContextMenu = (): void => close()

/** Opens a menu at the pointer instead of the browser's. */
export function showContextMenu(event: MouseEvent, entries: readonly ContextMenuEntry[]): void {
  event.preventDefault()
  close()
  if (!entries.length) return
  const { clientX: x, clientY: y, button, target } = event
  const parent = (target instanceof Element && target.closest('[role=dialog]')) || document.body
  close = mountModalApp(ContextMenu, { x, y, isByMouse: button === 2, entries, parent })
}
