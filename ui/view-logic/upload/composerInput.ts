import { useChatStore } from '@/store/chatStore'
import { ChatUtils } from '@/utils/ChatUtils'
import { renewMarkup } from '../chat/composer/boxContent'
import { insertMarkup, insertText } from '../chat/composer/boxEditing'
import { FileHandler } from './FileHandler'

/** What a browser puts on the clipboard for a single link. */
const SINGLE_LINK = /<!--StartFragment--><a href="((?:https?)?:\/\/[^"]+)"[^>]*>[^<]*<\/a><!--EndFragment-->/

/** Puts what was pasted into the message box; a file goes straight into the chat. */
export async function pasteEvent(
  event: ClipboardEvent,
  allowed: readonly string[],
  messageTextArea: HTMLElement,
  maxUploadSize?: number,
): Promise<void> {
  event.preventDefault()
  const clipboard = event.clipboardData
  // Beside the plain text comes its richer form, or the picture itself.
  const item = clipboard?.items[1] ?? clipboard?.items[0]
  if (!clipboard || !item) return
  const file = item.getAsFile()
  if (file) {
    await new FileHandler({ uploadFileType: allowed, maxUploadSize }).handleFile(useChatStore().chat, file)
  } else if (item.type === 'text/html') {
    const { innerHTML } = new DOMParser().parseFromString(clipboard.getData('text/html'), 'text/html').body
    appendSanitizedContent(SINGLE_LINK.exec(innerHTML)?.[1] ?? innerHTML, messageTextArea)
  } else {
    insertText(messageTextArea, clipboard.getData('text/plain'))
  }
}

export function dragEvent(
  event: DragEvent,
  allowed: readonly string[],
  messageTextArea: HTMLElement,
  maxUploadSize?: number,
): void {
  event.preventDefault()
  const { files } = event.dataTransfer ?? {}
  if (!files?.length) {
    insertText(messageTextArea, event.dataTransfer?.getData('text/plain') ?? '')
    return
  }
  const handler = new FileHandler({ uploadFileType: allowed, maxUploadSize })
  const { chat } = useChatStore()
  for (const file of files) void handler.handleFile(chat, file)
}

/** Inserts markup at the caret; of it only pictures and line breaks stay. */
export function appendSanitizedContent(content: string, messageTextArea: HTMLElement): void {
  insertMarkup(messageTextArea, renewMarkup(ChatUtils.cleanHtml(content)))
}
