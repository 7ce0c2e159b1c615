import { STORAGE_KEYS } from '@/constants/storageKeys'
import { StorageService } from './storage'

const PREFIX = STORAGE_KEYS.preferences.chatDraftPrefix
const IMAGE = /<img\b/i

/** The text of the draft on one line. */
function typedText(html: string): string {
  const { body } = new DOMParser().parseFromString(html.replace(/<br\b[^>]*>/gi, ' '), 'text/html')
  return (body.textContent ?? '').replace(/\s+/g, ' ').trim()
}

export function extractPlainTextFromDraftHtml(html: string | null | undefined, imageLabel: string): string {
  if (!html) return ''
  return IMAGE.test(html) ? imageLabel : typedText(html)
}

export const isDraftHtmlEmpty = (html: string | null | undefined): boolean =>
  !html || (!IMAGE.test(html) && typedText(html) === '')

/** The previews of a user's drafts by chat id. */
export function loadAllDraftPreviews(userId: string, imageLabel: string): Record<string, string> {
  const prefix = `${PREFIX}:${userId}:`
  const previews: Record<string, string> = {}
  for (const key of StorageService.localKeys()) {
    const chatId = key.slice(key.lastIndexOf(':') + 1)
    if (!key.startsWith(prefix) || !chatId) continue
    const preview = extractPlainTextFromDraftHtml(StorageService.readLocal(key), imageLabel)
    if (preview) previews[chatId] = preview
  }
  return previews
}
