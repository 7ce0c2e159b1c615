export const CHAT_ROUTE = '/index/chat'

interface ChatPage {
  /** The address that the main window shows. */
  path(): string
  open(): Promise<unknown>
}

export let chatPage: ChatPage = { path: () => '', open: () => Promise.resolve() }
/** Tells the store where chats are read. */
export const setChatPage = (page: ChatPage): void => {
  chatPage = page
}
