import { installationId } from './installationId'
import { scrollChatMessageIntoView, scrollChatMessageListToBottom } from './messageListBridge'
import { transform, transformXss } from './messageText'
import { cleanHtml } from './pastedHtml'

const MESSAGE_BOX = 'message-box'
const MESSAGE_OFFSET = 50

function compareLargeNumberStrings(first: string, second: string): 1 | 0 | -1 {
  if (first === second) return 0
  const isLarger = first.length === second.length ? first > second : first.length > second.length
  return isLarger ? 1 : -1
}

/** The open chat renders only its visible rows: there, the virtual list does the scrolling. */
async function scrollToBottom(containerId: string): Promise<void> {
  if (containerId === MESSAGE_BOX) return scrollChatMessageListToBottom()
  const container = document.getElementById(containerId)
  if (container) container.scrollTop = container.scrollHeight
}

async function scrollTo(containerId: string, messageElementId: string): Promise<void> {
  if (containerId === MESSAGE_BOX) return scrollChatMessageIntoView(messageElementId)
  const container = document.getElementById(containerId)
  const message = document.getElementById(messageElementId)
  if (!container || !message) return
  const distance = message.getBoundingClientRect().top - container.getBoundingClientRect().top
  container.scrollTop += distance - MESSAGE_OFFSET
}

/** Resolves when every image has loaded or failed. */
const preloadImages = (addresses: readonly string[]): Promise<PromiseSettledResult<unknown>[]> =>
  Promise.allSettled(
    addresses.map(
      (address) =>
        new Promise((resolve, reject) => {
          const image = new Image()
          image.onload = resolve
          image.onerror = reject
          image.src = address
        }),
    ),
  )

/** Scrolls to the bottom, and again once the images have loaded, unless the user has scrolled up. */
async function imageLoad(containerId: string): Promise<void> {
  await scrollToBottom(containerId)
  const container = document.getElementById(containerId)
  // The open chat's list handles loading images on its own.
  if (!container || containerId === MESSAGE_BOX) return
  const bottom = container.scrollTop
  await preloadImages([...container.querySelectorAll('img')].map(({ src }) => src))
  if (container.isConnected && container.scrollTop >= bottom) await scrollToBottom(containerId)
}

interface FileOpener {
  openFile(fileUrl: string, fileName: string): void
}

/** Helpers shared by the messaging core and the chat views. */
export const ChatUtils = {
  transformXss,
  transform,
  cleanHtml,
  compareLargeNumberStrings,
  scrollBottom(containerId: string): void {
    void scrollToBottom(containerId)
  },
  scrollTo,
  imageLoad(containerId: string): void {
    void imageLoad(containerId)
  },
  preloadImages,
  uuid: installationId,
  openFile(fileUrl: string, fileName: string, windowControl: FileOpener): void {
    windowControl.openFile(fileUrl, fileName)
  },
}
