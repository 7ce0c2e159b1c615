import { effectScope, shallowReactive, watch } from 'vue'
import { STORAGE_KEYS } from '@/constants/storageKeys'
import { useChatStore } from '@/store/chatStore'
import { forgetUnsent } from '@/store/services/unsentMessages'
import { useTextAreaStore } from '@/store/textAreaStore'
import { useUserStore } from '@/store/userStore'
import type { Message } from '@/types'
import { StorageService } from '@/utils/storage'
import { readPlaces } from './boxContent'
import { removeSpans } from './boxEditing'
import { readDraft, saveDraft } from './drafts'
import { findStart, SentParts } from './SentParts'

/**
 * Words that were sent stay in their input, and in its draft, until the server has them. Its answer can come when another
 * chat is open, or none, and even after a restart.
 */
interface Sent {
  draftKey: string
  message: Message
  /** Nothing while the draft has not been looked at since the restart. */
  parts?: SentParts
  /** Nothing more is sent from an input whose words wait for an answer. After a restart nobody knows what became of them. */
  state: 'waiting' | 'failed' | 'unknown'
}

/** By draft: one input sends one text at a time. */
const sentTexts = shallowReactive(new Map<string, Sent>())

// No draft's key begins like this one.
const storageKeyOf = (draftKey: string): string =>
  draftKey.replace(STORAGE_KEYS.preferences.chatDraftPrefix, STORAGE_KEYS.preferences.sentTextPrefix)

function forget(draftKey: string): boolean {
  StorageService.removeLocal(storageKeyOf(draftKey))
  return sentTexts.delete(draftKey)
}

export const isWaiting = (draftKey: string | undefined): boolean =>
  draftKey !== undefined && sentTexts.get(draftKey)?.state === 'waiting'

/** The id under which the same words have left before. The server may have them all the same: only its answer was lost. */
export function failedIdOf(draftKey: string, { content, extend }: Message): string | undefined {
  const { message, state } = sentTexts.get(draftKey) ?? {}
  const isSame = message?.content === content && JSON.stringify(message?.extend) === JSON.stringify(extend)
  return isSame && state !== 'waiting' ? message?.id : undefined
}

/** What the unsent words of a draft answer. Without it they would leave as another message. */
export const unsentQuoteOf = (draftKey: string | undefined): Message | undefined =>
  draftKey === undefined ? undefined : sentTexts.get(draftKey)?.message.extend?.quoteMessage

export function rememberSent(draftKey: string, message: Message, box: Node): void {
  sentTexts.set(draftKey, { draftKey, message, parts: new SentParts(readPlaces(box)), state: 'waiting' })
  StorageService.writeJson('local', storageKeyOf(draftKey), message)
  // After a restart its words are in the input, and need no message that has failed beside them.
  forgetUnsent(message.id)
}

/** Call it after every edit of a box, and when one shows a draft again. */
export function followEdit(draftKey: string, box: Node): void {
  const sent = sentTexts.get(draftKey)
  if (!sent) return
  const parts = partsIn(sent, box)
  const isEdited = parts.follow(readPlaces(box))
  // What the user changes after a failure is a text of its own, even when the failed message still arrives.
  if (sent.state === 'failed' ? isEdited : sent.state === 'unknown' && !parts.spans.length) forget(draftKey)
}

function partsIn(sent: Sent, box: Node): SentParts {
  const places = readPlaces(box)
  sent.parts ??= new SentParts(places, findStart(places, sent.message.content ?? ''))
  return sent.parts
}

/** Takes what has arrived out of the input that shows the draft, or else out of the draft itself. */
function takeOut(sent: Sent, box: HTMLElement | null): void {
  const { draftKey } = sent
  const draft = document.createElement('template')
  if (!box) draft.innerHTML = readDraft(draftKey)
  const content = box ?? draft.content
  removeSpans(content, partsIn(sent, content).spans)
  saveDraft(draftKey, (box ?? draft).innerHTML)
}

function arrive(messageId: string | undefined): void {
  const sent = [...sentTexts.values()].find(({ message }) => message.id === messageId)
  if (!sent) return
  const { draftKey, message } = sent
  const textArea = useTextAreaStore()
  const box = textArea.draftKey === draftKey ? textArea.messageTextArea : null
  if (box && isComposing) {
    // An input method loses its word when the text around it changes.
    document.addEventListener('compositionend', () => arrive(messageId), { once: true })
    return
  }
  if (box) followEdit(draftKey, box)
  if (!forget(draftKey)) return
  takeOut(sent, box)
  const chatStore = useChatStore()
  if (chatStore.quoteMessage?.id === message.extend?.quoteMessage?.id) chatStore.setQuoteMessage()
}

function fail(chatId: string | undefined, messageId: string | undefined): void {
  for (const sent of sentTexts.values()) {
    const { id, chatId: sentTo } = sent.message
    if (messageId ? id === messageId : sentTo === chatId) sentTexts.set(sent.draftKey, { ...sent, state: 'failed' })
  }
}

/** What the user sent from here before a restart or a sign-out, and had no answer to. */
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

let isComposing = false
let isListening = false
/** Hears what becomes of sent words, from the moment when there is an input. */
export function followSent(): void {
  if (isListening) return
  isListening = true
  document.addEventListener('compositionstart', () => {
    isComposing = true
  })
  document.addEventListener('compositionend', () => {
    isComposing = false
  })
  const chatStore = useChatStore()
  const users = useUserStore()
  // Several answers can come in one turn, and each is told by the same fields.
  const flush = 'sync'
  effectScope(true).run(() => {
    watch(
      () => chatStore.composerEchoTick,
      () => arrive(chatStore.composerEchoMessageId),
      { flush },
    )
    watch(
      () => chatStore.composerSendUnlockTick,
      () => fail(chatStore.composerUnlockChatId, chatStore.composerUnlockMessageId),
      { flush },
    )
    watch(() => users.user?.id, restore, { flush, immediate: true })
  })
}
