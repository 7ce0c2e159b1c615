import { useChatStore } from '@/store/chatStore'
import { ChatUtils } from '@/utils/ChatUtils'
import { toBoxMarkup, toFace } from '../chat/composer/boxContent'
import { caretUnder, insertMarkup, insertText, select } from '../chat/composer/boxEditing'
import { FileHandler } from './FileHandler'

/** Inserts pasted content into the message box, and sends pasted files to the chat. */
export async function pasteEvent(
  event: ClipboardEvent,
  allowed: readonly string[],
  messageTextArea: HTMLElement,
  maxUploadSize?: number,
  canSend?: () => boolean,
): Promise<void> {
  event.preventDefault()
  const clipboard = event.clipboardData
  if (!clipboard) return
  const text = clipboard.getData('text/plain')
  const html = clipboard.getData('text/html')
  // Spreadsheets add a picture to copied cells: ignore a file that comes with both text and HTML.
  if (clipboard.files.length && !(text.trim() && html))
    await sendFiles(clipboard.files, allowed, maxUploadSize, canSend)
  else insertCopied(text, html, messageTextArea)
}

/**
 * Prefers plain text, which has the right line breaks and tables. Only the HTML contains pictures and the address of a
 * copied link.
 */
function insertCopied(text: string, html: string, messageTextArea: HTMLElement): void {
  const { body } = new DOMParser().parseFromString(html, 'text/html')
  for (const face of body.querySelectorAll<HTMLElement>('span[data-face]')) {
    face.outerHTML = toFace(face.dataset.face ?? '')
  }
  const plain = addressOf(body) ?? (body.querySelector('img') ? '' : text)
  if (plain) insertText(messageTextArea, plain)
  else appendSanitizedContent(body.innerHTML, messageTextArea)
}

/** The address of a link that was copied without other text. */
function addressOf({ children, textContent }: HTMLElement): string | undefined {
  const [link] = children
  const isAlone = children.length === 1 && !link?.childElementCount && link?.textContent.trim() === textContent.trim()
  const address = link?.getAttribute('href') ?? ''
  return isAlone && /^https?:\/\/./i.test(address) ? address : undefined
}

export function dragEvent(
  event: DragEvent,
  allowed: readonly string[],
  messageTextArea: HTMLElement,
  maxUploadSize?: number,
  canSend?: () => boolean,
): void {
  event.preventDefault()
  const dropped = event.dataTransfer
  if (!dropped) return
  const html = dropped.getData('text/html')
  // Browsers add the picture of a dragged face as a file.
  if (dropped.files.length && !html.includes('data-face')) {
    void sendFiles(dropped.files, allowed, maxUploadSize, canSend)
  } else {
    select(caretUnder(messageTextArea, event))
    insertCopied(dropped.getData('text/plain'), html, messageTextArea)
  }
}

async function sendFiles(
  files: FileList,
  allowed: readonly string[],
  maxUploadSize?: number,
  canSend = () => true,
): Promise<void> {
  if (!canSend()) return
  const handler = new FileHandler({ uploadFileType: allowed, maxUploadSize })
  const { chat } = useChatStore()
  await Promise.all(Array.from(files, (file) => handler.handleFile(chat, file)))
}

/** Inserts HTML at the caret, reduced to text, pictures and line breaks. */
export function appendSanitizedContent(content: string, messageTextArea: HTMLElement): void {
  insertMarkup(messageTextArea, toBoxMarkup(ChatUtils.cleanHtml(content)))
}
