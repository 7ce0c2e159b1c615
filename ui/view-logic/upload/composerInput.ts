import { useChatStore } from '@/store/chatStore'
import { ChatUtils } from '@/utils/ChatUtils'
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
    insert([clipboard.getData('text/plain').replaceAll('\r\n', '\n')], messageTextArea)
  }
}

export function dragEvent(
  event: DragEvent,
  allowed: readonly string[],
  _messageTextArea: HTMLElement,
  maxUploadSize?: number,
): void {
  event.preventDefault()
  const handler = new FileHandler({ uploadFileType: allowed, maxUploadSize })
  const { chat } = useChatStore()
  for (const file of event.dataTransfer?.files ?? []) void handler.handleFile(chat, file)
}

/** Inserts markup at the caret; of it only pictures and line breaks stay. */
export function appendSanitizedContent(content: string, messageTextArea: HTMLElement): void {
  const template = document.createElement('template')
  template.innerHTML = ChatUtils.cleanHtml(content)
  insert([...template.content.childNodes], messageTextArea)
}

function insert(nodes: (Node | string)[], messageTextArea: HTMLElement): void {
  const content = document.createDocumentFragment()
  content.append(...nodes.filter((node) => node !== ''))
  if (!content.hasChildNodes()) return
  messageTextArea.focus()
  const selection = getSelection()
  const range = selection?.rangeCount ? selection.getRangeAt(0) : document.createRange()
  if (!messageTextArea.contains(range.commonAncestorContainer)) {
    range.selectNodeContents(messageTextArea)
    range.collapse(false)
  }
  range.deleteContents()
  range.insertNode(content)
  range.collapse(false)
  selection?.removeAllRanges()
  selection?.addRange(range)
  // The browser tells nobody about what a script inserts, and drafts are saved on input.
  messageTextArea.dispatchEvent(new InputEvent('input', { bubbles: true, inputType: 'insertFromPaste' }))
}

export const isText = (node: Node): node is Text => node.nodeType === Node.TEXT_NODE
export const isFace = (node: Node): node is HTMLImageElement =>
  node instanceof HTMLImageElement && node.hasAttribute('data-face')

/** The content of the message box: runs of text, in which faces stand as their codes, and whatever else lies between. */
export function groupNodes(messageTextArea: HTMLElement): (string | Node)[] {
  const groups: (string | Node)[] = []
  let run = ''
  const endRun = (): void => {
    if (run) groups.push(run)
    run = ''
  }
  for (const node of messageTextArea.childNodes) {
    if (isText(node)) run += node.data
    else if (isFace(node)) run += `face${node.alt}`
    else {
      endRun()
      groups.push(node)
    }
  }
  endRun()
  return groups
}
