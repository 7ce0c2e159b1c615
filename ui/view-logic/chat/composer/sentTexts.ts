import { effectScope, ref, shallowReactive, watch } from 'vue'
import { STORAGE_KEYS } from '@/constants/storageKeys'
import { MessageType } from '@/enum'
import { useChatStore } from '@/store/chatStore'
import { forgetUnsent, keepUnsent } from '@/store/services/unsentMessages'
import { useTextAreaStore } from '@/store/textAreaStore'
import { useUserStore } from '@/store/userStore'
import type { Message } from '@/types'
import { StorageService } from '@/utils/storage'
import { readPlaces } from './boxContent'
import { removeSpans } from './boxEditing'
import { readDraft, saveDraft, storeDraft } from './drafts'
import { findStart, SentParts } from './SentParts'

/**
 * A text that was sent from a message box. It stays in the box and in the draft until the server has it. The echo can
 * arrive while another chat is open, or after a restart.
 */
interface Sent {
  draftKey: string
  message: Message
  /** Undefined after a restart, until the draft is read. */
  parts?: SentParts
  /** The box can't send while it is "waiting". "unknown": the client was restarted before the server answered. */
  state: 'waiting' | 'failed' | 'unknown'
}

/** By draft key: each message box sends one text at a time. */
const sentTexts = shallowReactive(new Map<string, Sent>())

// Differs from all draft keys.
const storageKeyOf = (draftKey: string): string =>
  draftKey.replace(STORAGE_KEYS.preferences.chatDraftPrefix, STORAGE_KEYS.preferences.sentTextPrefix)

function forget(draftKey: string): boolean {
  StorageService.removeLocal(storageKeyOf(draftKey))
  return sentTexts.delete(draftKey)
}

export const isWaiting = (draftKey: string | undefined): boolean =>
  draftKey !== undefined && sentTexts.get(draftKey)?.state === 'waiting'

/**
 * The id of the same text that was sent before. Reusing it avoids a duplicate if the server has the message and only
 * the echo was lost.
 */
export function failedIdOf(draftKey: string, { content, extend }: Message): string | undefined {
  const { message, state } = sentTexts.get(draftKey) ?? {}
  const isSame = message?.content === content && JSON.stringify(message?.extend) === JSON.stringify(extend)
  return isSame && state !== 'waiting' ? message?.id : undefined
}

/** The quoted message of an unsent text. Without the quote it would be sent as a different message. */
export const unsentQuoteOf = (draftKey: string | undefined): Message | undefined =>
  draftKey === undefined ? undefined : sentTexts.get(draftKey)?.message.extend?.quoteMessage

export function rememberSent(draftKey: string, message: Message, box: HTMLElement): void {
  sentTexts.set(draftKey, { draftKey, message, parts: new SentParts(readPlaces(box)), state: 'waiting' })
  StorageService.writeJson('local', storageKeyOf(draftKey), message)
  // After a restart the text is in the draft. A failed message would show it twice.
  storeDraft(draftKey, box.innerHTML)
  forgetUnsent(message.id)
}

/** Call it after every edit of the message box, and when a draft is restored. */
export function followEdit(draftKey: string, box: Node): void {
  const sent = sentTexts.get(draftKey)
  if (!sent) return
  const parts = partsIn(sent, box)
  const places = readPlaces(box)
  const isEdited = parts.follow(places)
  const { id, chatId, content = '' } = sent.message
  if (isEdited && sent.state === 'waiting' && !findStart(places, content).length) {
    // After a restart the draft would no longer contain the text.
    const pending = useChatStore().getMessage(id, chatId)
    if (pending?.localStatus) keepUnsent(pending)
  }
  // After a failure, an edited text is a new message, even if the failed one still arrives.
  if (sent.state === 'failed' ? isEdited : sent.state === 'unknown' && !parts.spans.length) forget(draftKey)
}

function partsIn(sent: Sent, box: Node): SentParts {
  const places = readPlaces(box)
  sent.parts ??= new SentParts(places, findStart(places, sent.message.content ?? ''))
  return sent.parts
}

/** Removes a delivered text from the message box, or from the draft if the chat isn't open. */
function removeDelivered(sent: Sent, box: HTMLElement | null): void {
  const { draftKey } = sent
  const draft = document.createElement('template')
  if (!box) draft.innerHTML = readDraft(draftKey)
  const content = box ?? draft.content
  removeSpans(content, partsIn(sent, content).spans)
  saveDraft(draftKey, (box ?? draft).innerHTML)
}

function onDelivered(messageId: string | undefined): void {
  const sent = [...sentTexts.values()].find(({ message }) => message.id === messageId)
  if (!sent) return
  const { draftKey, message } = sent
  const textArea = useTextAreaStore()
  const box = textArea.draftKey === draftKey ? textArea.messageTextArea : null
  if (box && isComposing.value) {
    // Changing the text now would cancel the input method's composition.
    watch(isComposing, () => onDelivered(messageId), { once: true, flush: 'sync' })
    return
  }
  if (box) followEdit(draftKey, box)
  if (!forget(draftKey)) return
  removeDelivered(sent, box)
  const chatStore = useChatStore()
  if (chatStore.quoteMessage?.id === message.extend?.quoteMessage?.id) chatStore.setQuoteMessage()
}

function onFailed(chatId: string | undefined, messageId: string | undefined): void {
  for (const sent of sentTexts.values()) {
    const { id, chatId: sentTo } = sent.message
    if (messageId ? id !== messageId : sentTo !== chatId) continue
    // The server ignores a text under the id of a recalled message.
    if (useChatStore().getMessage(id, sentTo)?.messageType === MessageType.EVENT) forget(sent.draftKey)
    else sentTexts.set(sent.draftKey, { ...sent, state: 'failed' })
  }
}

/** Restores the texts that were sent before a restart or a sign-out without an answer. */
function restore(userId?: string): void {
  sentTexts.clear()
  const { chatDraftPrefix, sentTextPrefix } = STORAGE_KEYS.preferences
  for (const key of StorageService.localKeys()) {
    if (!userId || !key.startsWith(`${sentTextPrefix}:${userId}:`)) continue
    const message = StorageService.readJson('local', key) as Message | null
    const draftKey = key.replace(sentTextPrefix, chatDraftPrefix)
    if (message?.id) sentTexts.set(draftKey, { draftKey, message, state: 'unknown' })
  }
}

const isComposing = ref(false)
let isListening = false
/** Starts to follow the delivery of sent texts. Call it when the first message box or session list appears. */
export function followSent(): void {
  if (isListening) return
  isListening = true
  document.addEventListener('compositionstart', () => {
    isComposing.value = true
  })
  // If the box disappears during a composition, only "focusout" follows.
  for (const end of ['compositionend', 'focusout']) {
    document.addEventListener(end, () => {
      isComposing.value = false
    })
  }
  const chatStore = useChatStore()
  const users = useUserStore()
  // Several echoes can arrive in one tick, and each overwrites the signal of the one before.
  const flush = 'sync'
  effectScope(true).run(() => {
    watch(
      () => chatStore.composerEchoTick,
      () => onDelivered(chatStore.composerEchoMessageId),
      { flush },
    )
    watch(
      () => chatStore.composerSendUnlockTick,
      () => onFailed(chatStore.composerUnlockChatId, chatStore.composerUnlockMessageId),
      { flush },
    )
    watch(() => users.user?.id, restore, { flush, immediate: true })
  })
}
