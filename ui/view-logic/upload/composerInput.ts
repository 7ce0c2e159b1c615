import { useChatStore } from '@/store/chatStore'
import { ChatUtils } from '@/utils/ChatUtils'
import { renewMarkup } from '../chat/composer/boxContent'
import { insertMarkup, insertText } from '../chat/composer/boxEditing'
import { FileHandler } from './FileHandler'

/** Puts what was pasted into the message box; files go straight into the chat. */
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
  // Beside words in both forms, a file is only their picture: spreadsheets add one.
  if (clipboard.files.length && !(text.trim() && html))
    await sendFiles(clipboard.files, allowed, maxUploadSize, canSend)
  else insertCopied(text, html, messageTextArea)
}

/** Programs know best how their lines and tables read as text. Only markup has pictures, and where a link leads. */
function insertCopied(text: string, html: string, messageTextArea: HTMLElement): void {
  const { body } = new DOMParser().parseFromString(html, 'text/html')
  const plain = addressOf(body) ?? (body.querySelector('img') ? '' : text)
  if (plain) insertText(messageTextArea, plain)
  else appendSanitizedContent(body.innerHTML, messageTextArea)
}

/** Where a link leads that was copied alone. */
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
  const { files } = event.dataTransfer ?? {}
  if (files?.length) void sendFiles(files, allowed, maxUploadSize, canSend)
  else insertText(messageTextArea, event.dataTransfer?.getData('text/plain') ?? '')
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

/** Inserts markup at the caret; of it only pictures and line breaks stay. */
export function appendSanitizedContent(content: string, messageTextArea: HTMLElement): void {
  insertMarkup(messageTextArea, renewMarkup(ChatUtils.cleanHtml(content)))
}
