import type { Ref } from 'vue'
import { messageWarning } from '@/constants/toasts'
import { ChatType, MessageType } from '@/enum'
import { hookTranslate } from '@/locales'
import { useChatStore } from '@/store/chatStore'
import { MessageBuilder } from '@/store/services/MessageBuilder'
import type { Chat, Message, MessageExtend } from '@/types'

interface Options {
  chat: Readonly<Ref<Chat | null>>
  isMaster: Readonly<Ref<boolean>>
  getAtUserIds(text: string): string[]
}

/** With the quote in it, people who keep answering each other would send their whole conversation along each time. */
function asQuote(message: Message): Message {
  const { quoteMessage: _, ...extend } = message.extend ?? {}
  return { ...message, extend }
}

/** Makes a message of what was written. */
export function useChatMessageComposer({ chat, isMaster, getAtUserIds }: Options) {
  const chatStore = useChatStore()

  /** Everybody is known by their name in either language, whatever the writer's own is; a friend is never everybody. */
  const mentionsAll = (text: string): boolean =>
    chat.value?.type === ChatType.GROUP &&
    ['所有人', 'All', hookTranslate('chat.at.all')].some((name) => text.includes(`@[${name}]`))

  function createMessage(text: string): Message | undefined {
    const content = text.replace(/\n{1,3}$/, '')
    if (!chat.value || !content.trim()) return undefined
    const extend: MessageExtend = {}
    if (mentionsAll(content)) extend.atAll = true
    const atUserIds = getAtUserIds(content)
    if (atUserIds.length) extend.atUserIds = atUserIds
    if (chatStore.quoteMessage) extend.quoteMessage = asQuote(chatStore.quoteMessage)
    return { ...MessageBuilder.base(chat.value.id, chat.value.type), messageType: MessageType.TEXT, content, extend }
  }

  function assertCanSendContent(text: string): boolean {
    if (isMaster.value || !mentionsAll(text)) return true
    messageWarning(hookTranslate('chat.validation.atAllMasterOnly'))
    return false
  }

  return { createMessage, assertCanSendContent }
}
