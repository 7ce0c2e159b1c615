/** Pixels left above a message that is brought into view. */
export const CHAT_MESSAGE_SCROLL_OFFSET = 50

const MESSAGE_BOX = 'message-box'
const ROW_PREFIX = 'm-'

/** How code outside the open chat's message list scrolls it while only a part of its rows is in the page. */
interface ChatMessageScrollBridge {
  isVirtualEnabled(): boolean
  scrollToBottom(): unknown
  scrollToMessage(messageId: string): unknown
}

let bridge: ChatMessageScrollBridge | undefined

export const registerChatMessageScrollBridge = (list?: ChatMessageScrollBridge | null): void => {
  bridge = list ?? undefined
}

/** Takes the id of a message or that of its row. */
export async function scrollChatMessageIntoView(id: string): Promise<void> {
  const messageId = id.startsWith(ROW_PREFIX) ? id.slice(ROW_PREFIX.length) : id
  if (bridge?.isVirtualEnabled()) {
    await bridge.scrollToMessage(messageId)
    return
  }
  const box = document.getElementById(MESSAGE_BOX)
  const row = document.getElementById(ROW_PREFIX + messageId)
  if (box && row) box.scrollTop = Math.max(0, row.offsetTop - CHAT_MESSAGE_SCROLL_OFFSET)
}

/** Scrolls by one page, of which a line or two stay visible. */
export function turnChatMessagePage(direction: 1 | -1): void {
  const box = document.getElementById(MESSAGE_BOX)
  box?.scrollBy({ top: direction * box.clientHeight * 0.875 })
}

export async function scrollChatMessageListToBottom(): Promise<void> {
  if (bridge?.isVirtualEnabled()) {
    await bridge.scrollToBottom()
    return
  }
  const box = document.getElementById(MESSAGE_BOX)
  if (box) box.scrollTop = box.scrollHeight
}
