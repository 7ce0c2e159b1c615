import { getErrorMessage } from '@/api/TiqApiError'
import { messageError, messageSuccess } from '@/constants/toasts'
import { hookTranslate } from '@/locales'

export async function copyTextToClipboard(text: string): Promise<void> {
  // Pages without https have no clipboard API. They can copy a selection.
  if (navigator.clipboard) return navigator.clipboard.writeText(text)
  const field = document.body.appendChild(document.createElement('textarea'))
  field.style.cssText = 'position: fixed; opacity: 0'
  field.value = text
  field.select()
  const isCopied = document.execCommand('copy')
  field.remove()
  if (!isCopied) throw new Error('The browser did not copy.')
}

/** Copies a text and shows the result. `doneKey` is the success text. */
export async function copyText(text: string, doneKey = 'common.actions.copySuccess'): Promise<void> {
  try {
    await copyTextToClipboard(text)
    messageSuccess(hookTranslate(doneKey))
  } catch (error) {
    console.error('Text not copied:', error)
    messageError(hookTranslate('common.actions.copyFailed'))
  }
}

const failure = (reason: string, cause?: unknown): Error =>
  new Error(hookTranslate(`chat.contextMenu.messages.${reason}`), { cause })

async function loadImage(address: string): Promise<HTMLImageElement> {
  const picture = new Image()
  // Without CORS the canvas can't be read.
  picture.crossOrigin = 'anonymous'
  picture.src = address
  await picture.decode().catch((error: unknown) => {
    throw failure('imageLoadFailed', error)
  })
  return picture
}

/** The clipboard accepts PNG only. */
async function toPng(picture: HTMLImageElement): Promise<Blob> {
  const canvas = new OffscreenCanvas(picture.naturalWidth, picture.naturalHeight)
  const context = canvas.getContext('2d')
  if (!context) throw failure('canvasUnavailable')
  context.drawImage(picture, 0, 0)
  return canvas.convertToBlob().catch((error: unknown) => {
    throw failure('blobFailed', error)
  })
}

/** Copies an image and shows the result. */
export async function copyImageToClipboard(address: string): Promise<void> {
  try {
    if (!address) throw failure('imageUrlMissing')
    await navigator.clipboard.write([new ClipboardItem({ 'image/png': await toPng(await loadImage(address)) })])
    messageSuccess(hookTranslate('chat.contextMenu.messages.imageCopied'))
  } catch (error) {
    console.error('Picture not copied:', error)
    messageError(getErrorMessage(error) || hookTranslate('chat.contextMenu.messages.imageCopyFailed'))
  }
}
