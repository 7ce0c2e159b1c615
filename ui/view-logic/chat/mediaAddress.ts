import { isForeignFile } from '@/config/foreignFile'
import type { Message } from '@/types'

const IS_LOCAL = /^(?:blob|data|file):/i

/** Where a picture or film is loaded from; the address changes when its upload is complete, so that it loads anew. */
export function getMediaAddress({ extend }: Message): string {
  const url = extend?.url?.trim() ?? ''
  if (!url || isForeignFile(url)) return ''
  if (IS_LOCAL.test(url)) return url
  return `${url}${url.includes('?') ? '&' : '?'}_uploaded=${extend?.uploaded === true}`
}

interface Size {
  width: number
  height: number
}

const LARGEST = 320
const NARROWEST = 120
const LOWEST = 60

/** The frame of a picture: its own proportions, except for strips, which would be too thin to see. */
export function fitMedia({ width, height }: Size): Size {
  const scale = Math.min(1, LARGEST / width, LARGEST / height)
  return {
    width: Math.round(Math.max(width * scale, Math.min(width, NARROWEST))),
    height: Math.round(Math.max(height * scale, Math.min(height, LOWEST))),
  }
}

/** By message: a row that comes back into the page takes its place at once. */
const sizes = new Map<string, Size>()
export const knownMediaSize = (messageId: string): Size | undefined => sizes.get(messageId)
export const rememberMediaSize = (messageId: string, size: Size): void => {
  if (messageId) sizes.set(messageId, size)
}
