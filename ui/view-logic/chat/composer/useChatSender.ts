import { computed, type Ref } from 'vue'
import { resolveMessageTextMaxLength } from '@/config/sysConfig'
import { messageError, messageWarning } from '@/constants/toasts'
import { SendCode } from '@/enum'
import { hookTranslate } from '@/locales'
import { sendOptimisticMessage } from '@/store/services/optimisticSend'
import { useSysConfigStore } from '@/store/sysConfigStore'
import { useTextAreaStore } from '@/store/textAreaStore'
import type { Message } from '@/types'
import { readSendable } from './boxContent'
import { failedIdOf, isWaiting, rememberSent } from './sentTexts'

interface Options {
  isValidatedUser: Readonly<Ref<boolean>>
  canSendMessage(): boolean
  assertCanSendContent(text: string): boolean
  createMessage(text: string): Message | undefined
}

/** Sends what the message box holds. It stays there until the server has it, so that no failure costs a word. */
export function useChatSender(options: Options) {
  const { isValidatedUser, canSendMessage, assertCanSendContent, createMessage } = options
  const textArea = useTextAreaStore()
  const config = useSysConfigStore()
  const isSendPending = computed(() => isWaiting(textArea.draftKey))

  function mineSend(): void {
    const { messageTextArea: box, draftKey } = textArea
    if (isSendPending.value) return
    if (!isValidatedUser.value) {
      messageWarning(hookTranslate('chat.validation.notGroupMemberSendBlocked'))
      return
    }
    if (!box || !draftKey || !canSendMessage()) return
    // The button had it; the user goes on writing.
    box.focus()
    const { text, hasMedia } = readSendable(box)
    if (!assertCanSendContent(text)) return

    const message = createMessage(text)
    const max = resolveMessageTextMaxLength(config.sysConfig)
    if (message?.content && message.content.length > max) {
      messageWarning(hookTranslate('chat.validation.messageTooLong', { max }))
      return
    }
    if (hasMedia) messageWarning(hookTranslate('chat.validation.useToolbarForMedia'))
    if (!message) return

    try {
      const sent = { ...message, id: failedIdOf(draftKey, message) ?? message.id }
      sendOptimisticMessage(SendCode.MESSAGE, sent)
      rememberSent(draftKey, sent, box)
    } catch (error) {
      console.error('Message not sent:', error)
      messageError(hookTranslate('chat.error.sendFailed'))
    }
  }

  return { isSendPending, mineSend }
}
