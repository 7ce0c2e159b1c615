import { isChatImageExtension, isChatVideoExtension, isExtensionAllowedByUploadPolicy } from '@/config/sysConfig'
import { MessageType } from '@/enum'
import { getFileExtension } from '@/utils/fileTypes'

export type MediaType = 'image' | 'video' | 'file'

/** As what a file is sent; nothing when the server does not take its kind. */
export function getFileMessageType(file: File, allowed: readonly string[]): MediaType | undefined {
  const extension = getFileExtension(file.name)
  if (!isExtensionAllowedByUploadPolicy(extension, allowed)) return undefined
  if (isChatImageExtension(extension)) return MessageType.IMAGE
  return isChatVideoExtension(extension) ? MessageType.VIDEO : MessageType.FILE
}

function base64ToArrayBuffer(text: string): ArrayBuffer {
  return Uint8Array.from(atob(text.replaceAll('-', '+').replaceAll('_', '/')), (char) => char.charCodeAt(0)).buffer
}

/** The file that a data URL describes, such as a screenshot. */
export function base64ToFile(dataUrl: string, fileName: string): File {
  const [, type = 'image/png'] = /^data:([^;,]+)/.exec(dataUrl) ?? []
  const content = dataUrl.slice(dataUrl.indexOf(',') + 1)
  return new File([base64ToArrayBuffer(content)], fileName, { type })
}
