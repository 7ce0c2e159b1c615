import { getErrorMessage } from '@/api/TiqApiError'
import { messageError, messageSuccess } from '@/constants/toasts'
import { hookTranslate } from '@/locales'

/** Older browsers can only copy text, and only what is known at the click. */
export const canCopyAnything = (): boolean => 'ClipboardItem' in globalThis

/** Copies what is still being loaded: Safari allows it only at once after the click. */
async function copyPending(type: string, content: Promise<Blob>): Promise<void> {
  // Why it could not be loaded tells more than the clipboard's error.
  await Promise.all([content, navigator.clipboard.write([new ClipboardItem({ [type]: content })])])
}

export async function copyTextToClipboard(wanted: string | Promise<string>): Promise<void> {
  if (typeof wanted !== 'string' && canCopyAnything())
    return copyPending(
      'text/plain',
      wanted.then((text) => new Blob([text], { type: 'text/plain' })),
    )
  const text = await wanted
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
    await copyPending('image/png', loadImage(address).then(toPng))
    messageSuccess(hookTranslate('chat.contextMenu.messages.imageCopied'))
  } catch (error) {
    console.error('Picture not copied:', error)
    messageError(getErrorMessage(error) || hookTranslate('chat.contextMenu.messages.imageCopyFailed'))
  }
}
