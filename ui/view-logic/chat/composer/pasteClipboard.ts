import { IpcChannel } from '@/enum'
import { endOf, select } from './boxEditing'

/** Pastes at the given place as the keyboard would. */
export function pasteClipboard(box: HTMLElement, at = endOf(box)): void {
  box.focus()
  select(at)
  globalThis.desktopBridge?.ipcBridge.send(IpcChannel.PASTE)
}
