import { STORAGE_KEYS } from '@/constants/storageKeys'
import { hookTranslate } from '@/locales'
import { useChatStore } from '@/store/chatStore'
import type { Chat } from '@/types'
import { extractPlainTextFromDraftHtml, isDraftHtmlEmpty } from '@/utils/draftPreview'
import { StorageService } from '@/utils/storage'

const PREFIX = STORAGE_KEYS.preferences.chatDraftPrefix

/** Where a user's unsent words of a chat are kept. */
export const draftKeyOf = (chat: Chat | null, userId?: string): string | undefined =>
  chat?.id ? [PREFIX, userId || 'anonymous', chat.type, chat.id].join(':') : undefined

/** What a full storage refuses lives at least as long as the page. */
const unkept = new Map<string, string>()

export const readDraft = (key: string): string => unkept.get(key) ?? StorageService.readLocal(key) ?? ''

export function saveDraft(key: string, html: string): void {
  unkept.delete(key)
  if (isDraftHtmlEmpty(html)) StorageService.removeLocal(key)
  else {
    StorageService.writeLocal(key, html)
    if (StorageService.readLocal(key) !== html) unkept.set(key, html)
  }
  const chatId = key.slice(key.lastIndexOf(':') + 1)
  useChatStore().setChatDraftPreview(chatId, extractPlainTextFromDraftHtml(html, hookTranslate('chat.draft.image')))
}
