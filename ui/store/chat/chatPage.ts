export const CHAT_ROUTE = '/index/chat'

interface ChatPage {
  /** The current route of the main window. */
  path(): string
  open(): Promise<unknown>
}

export let chatPage: ChatPage = { path: () => '', open: () => Promise.resolve() }
/** Sets how the store reaches the chat page. */
export const setChatPage = (page: ChatPage): void => {
  chatPage = page
}
