import ContextMenu from '@imengyu/vue3-context-menu'
import '@imengyu/vue3-context-menu/lib/vue3-context-menu.css'
import './contextMenu.css'

export interface ContextMenuEntry {
  label: string
  onClick(): void
}

/** Above every dialog, drawer and toast, since a menu can be opened on each of them. */
const ON_TOP = 2 ** 31 - 1

/** Opens a menu at the pointer in place of the browser's own. */
export function showContextMenu(event: MouseEvent, items: ContextMenuEntry[]): void {
  event.preventDefault()
  if (!items.length) return
  ContextMenu.showContextMenu({ x: event.clientX, y: event.clientY, zIndex: ON_TOP, items })
}
