import type { Ref } from 'vue'
import { messageWarning } from '@/constants/toasts'
import { MessageType } from '@/enum'
import { hookTranslate } from '@/locales'
import { useChatStore } from '@/store/chatStore'
import type { Chat, Message, MessageExtend } from '@/types'
import { MessageBuilder } from '@/utils/MessageBuilder'

interface Options {
  isMaster: Readonly<Ref<boolean>>
  getAtUserIds(text: string): string[]
}

/** Everybody's mention is known by its name in either language, whatever the writer's own is. */
const mentionsAll = (text: string): boolean =>
  ['所有人', 'All', hookTranslate('chat.at.all')].some((name) => text.includes(`@[${name}]`))

/** Makes a message of what was written. */
export function useChatMessageComposer({ isMaster, getAtUserIds }: Options) {
  const chatStore = useChatStore()

  function createMessage({ id, type }: Chat, text: string): Message | undefined {
    const content = text.replace(/\n{1,3}$/, '')
    if (!content.trim()) return undefined
    const extend: MessageExtend = {}
    if (mentionsAll(content)) extend.atAll = true
    const atUserIds = getAtUserIds(content)
    if (atUserIds.length) extend.atUserIds = atUserIds
    if (chatStore.quoteMessage) extend.quoteMessage = chatStore.quoteMessage
    return { ...MessageBuilder.base(id, type), messageType: MessageType.TEXT, content, extend }
  }

  function assertCanSendContent(text: string): boolean {
    if (isMaster.value || !mentionsAll(text)) return true
    messageWarning(hookTranslate('chat.validation.atAllMasterOnly'))
    return false
  }

  return { createMessage, assertCanSendContent }
}
