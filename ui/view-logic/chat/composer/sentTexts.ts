import { effectScope, shallowReactive, watch } from 'vue'
import { useChatStore } from '@/store/chatStore'
import { useTextAreaStore } from '@/store/textAreaStore'
import { useUserStore } from '@/store/userStore'
import type { Message } from '@/types'
import { readPlaces } from './boxContent'
import { removeSpans } from './boxEditing'
import { readDraft, saveDraft } from './drafts'
import { SentParts } from './SentParts'

/**
 * Words that were sent stay in their input, and in its draft, until the server has them. Its answer can come when another
 * chat is open, or none.
 */
interface Sent {
  draftKey: string
  message: Message
  parts: SentParts
  /** Nothing more is sent from this input before the server has answered. */
  isPending: boolean
}

/** By draft: one input sends one text at a time. */
const sentTexts = shallowReactive(new Map<string, Sent>())

export const isWaiting = (draftKey: string | undefined): boolean =>
  draftKey !== undefined && sentTexts.get(draftKey)?.isPending === true

/** The id under which the same words have failed. The server may have them all the same: only its answer was lost. */
export function failedIdOf(draftKey: string, { content, extend }: Message): string | undefined {
  const { message, isPending = true } = sentTexts.get(draftKey) ?? {}
  const isSame = message?.content === content && JSON.stringify(message?.extend) === JSON.stringify(extend)
  return isSame && !isPending ? message?.id : undefined
}

export function rememberSent(draftKey: string, message: Message, box: Node): void {
  listen()
  sentTexts.set(draftKey, { draftKey, message, parts: new SentParts(readPlaces(box)), isPending: true })
}

/** Call it after every edit of a box. */
export function followEdit(draftKey: string, box: Node): void {
  const sent = sentTexts.get(draftKey)
  // What the user changes after a failure is a text of its own, even when the failed message still arrives.
  if (sent?.parts.follow(readPlaces(box)) && !sent.isPending) sentTexts.delete(draftKey)
}

/** Takes what has arrived out of the input that shows the draft, or else out of the draft itself. */
function takeOut({ draftKey, parts }: Sent, box: HTMLElement | null): void {
  const draft = document.createElement('template')
  if (!box) draft.innerHTML = readDraft(draftKey)
  removeSpans(box ?? draft.content, parts.spans)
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
  if (!sentTexts.delete(draftKey)) return
  takeOut(sent, box)
  const chatStore = useChatStore()
  if (chatStore.quoteMessage?.id === message.extend?.quoteMessage?.id) chatStore.setQuoteMessage()
}

function fail(chatId: string | undefined, messageId: string | undefined): void {
  for (const sent of sentTexts.values()) {
    const { id, chatId: sentTo } = sent.message
    if (messageId ? id === messageId : sentTo === chatId) sentTexts.set(sent.draftKey, { ...sent, isPending: false })
  }
}

let isComposing = false
let isListening = false
function listen(): void {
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
    watch(
      () => users.user?.id,
      () => sentTexts.clear(),
      { flush },
    )
  })
}
