import { isChatImageExtension, isChatVideoExtension, isExtensionAllowedByUploadPolicy } from '@/config/sysConfig'
import { MessageType } from '@/enum'
import { getFileExtension } from '@/utils/fileTypes'

export type MediaType = 'image' | 'video' | 'file'

/** The message type for a file; undefined if the server doesn't accept its extension. */
export function getFileMessageType(file: File, allowed: readonly string[]): MediaType | undefined {
  const extension = getFileExtension(file.name)
  if (!isExtensionAllowedByUploadPolicy(extension, allowed)) return undefined
  if (isChatImageExtension(extension)) return MessageType.IMAGE
  return isChatVideoExtension(extension) ? MessageType.VIDEO : MessageType.FILE
}

function base64ToArrayBuffer(text: string): ArrayBuffer {
  return Uint8Array.from(atob(text.replaceAll('-', '+').replaceAll('_', '/')), (char) => char.charCodeAt(0)).buffer
}

/** Converts a data URL, such as a screenshot, to a file. */
export function base64ToFile(dataUrl: string, fileName: string): File {
  const [, type = 'image/png'] = /^data:([^;,]+)/.exec(dataUrl) ?? []
  const content = dataUrl.slice(dataUrl.indexOf(',') + 1)
  return new File([base64ToArrayBuffer(content)], fileName, { type })
}
