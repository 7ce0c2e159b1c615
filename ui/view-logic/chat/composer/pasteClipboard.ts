import { endOf, select } from './boxEditing'

/** Pastes at the given place as the keyboard would, unless another chat was opened before the clipboard was read. */
export async function pasteClipboard(box: HTMLElement, at = endOf(box)): Promise<void> {
  const clipboardData = new DataTransfer()
  try {
    for (const item of await navigator.clipboard.read()) {
      for (const type of item.types) {
        const blob = await item.getType(type)
        if (type.startsWith('text/')) clipboardData.setData(type, await blob.text())
        else clipboardData.items.add(new File([blob], `image.${type.split('/')[1]}`, { type }))
      }
    }
  } catch (error) {
    console.warn('Clipboard not readable:', error)
    return
  }
  if (!box.isConnected) return
  box.focus()
  select(at)
  box.dispatchEvent(new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true }))
}
