import type { Ref } from 'vue'
import { resolveMessageTextMaxLength } from '@/config/sysConfig'
import { messageWarning } from '@/constants/toasts'
import { MessageType } from '@/enum'
import { useChatStore } from '@/store/chatStore'
import { MessageBuilder } from '@/store/services/MessageBuilder'
import { useSysConfigStore } from '@/store/sysConfigStore'
import type { Chat, Message, MessageExtend } from '@/types'
import { withoutQuote } from '@/utils/receivedMessage'
import { findTextFault, mentionsAll } from '../sendingRules'

interface Options {
  chat: Readonly<Ref<Chat | null>>
  isMaster: Readonly<Ref<boolean>>
  getAtUserIds(text: string): string[]
}

/** Creates text messages and checks their content. */
export function useChatMessageComposer({ chat, isMaster, getAtUserIds }: Options) {
  const chatStore = useChatStore()
  const config = useSysConfigStore()

  function createMessageFromNode(text: string): Message | undefined {
    const content = text.replace(/\n{1,3}$/, '')
    if (!chat.value || !content.trim()) return undefined
    const extend: MessageExtend = {}
    if (mentionsAll(chat.value, content)) extend.atAll = true
    const atUserIds = getAtUserIds(content)
    if (atUserIds.length) extend.atUserIds = atUserIds
    // Without nested quotes: otherwise every answer would contain the whole conversation.
    if (chatStore.quoteMessage) extend.quoteMessage = withoutQuote(chatStore.quoteMessage)
    return { ...MessageBuilder.base(chat.value.id, chat.value.type), messageType: MessageType.TEXT, content, extend }
  }

  /** Shows the reason if the server would refuse the text. */
  function assertCanSendContent(text: string): boolean {
    const maxLength = resolveMessageTextMaxLength(config.sysConfig)
    const fault = findTextFault(text, { chat: chat.value, isMaster: isMaster.value, maxLength })
    if (fault) messageWarning(fault)
    return !fault
  }

  return { createMessageFromNode, assertCanSendContent }
}
