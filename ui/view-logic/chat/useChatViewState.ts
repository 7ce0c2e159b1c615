import { computed, type Ref, ref, watch } from 'vue'
import { resolveUploadFileTypes } from '@/config/sysConfig'
import { messageWarning } from '@/constants/toasts'
import { hookTranslate } from '@/locales'
import type { Chat, Group, SysConfig, User } from '@/types'
import { findSendingBlock } from './sendingRules'

interface Options {
  chat: Readonly<Ref<Chat | null>>
  group: Readonly<Ref<Group | undefined>>
  isMaster: Readonly<Ref<boolean>>
  isValidatedUser: Readonly<Ref<boolean>>
  mutedUserIds: Readonly<Ref<readonly string[]>>
  sysConfig: Readonly<Ref<SysConfig>>
  user: Readonly<Ref<User | null>>
  isWeb: boolean
}

/** Whether the user may send to the open chat, what the header says about it, and which panels are open beside it. */
export function useChatViewState(options: Options) {
  const { chat, group, isMaster, isValidatedUser, mutedUserIds, sysConfig, user, isWeb } = options
  const block = computed(() =>
    findSendingBlock({
      chat: chat.value,
      group: group.value,
      isMember: isValidatedUser.value,
      isMaster: isMaster.value,
      mutedUserIds: mutedUserIds.value,
      userId: user.value?.id,
    }),
  )
  const isMutedToSend = computed(() => block.value !== undefined)

  /** The history drawer is open. */
  const showHistory = ref(false)
  const showRightBox = ref(false)
  watch(
    () => chat.value?.id,
    () => {
      showRightBox.value = false
    },
  )

  return {
    showHistory,
    toggleHistory(): void {
      showHistory.value = !showHistory.value
    },
    /** The side panel is open. It closes when another chat is opened. */
    showRightBox,
    toggleShowRightBox(): void {
      showRightBox.value = !showRightBox.value
    },
    contenteditable: isWeb ? ('true' as const) : ('plaintext-only' as const),
    uploadFileType: computed(() => resolveUploadFileTypes(sysConfig.value.uploadType)),
    chatStatusLabel: computed(() => {
      const isMuted = block.value === 'prohibition' || block.value === 'muted'
      return isMuted && !isMaster.value ? hookTranslate(`chat.detail.${block.value}Notice`) : ''
    }),
    /** Shows the reason if the user may not send to the open chat. */
    canSendMessage(): boolean {
      if (!isMutedToSend.value) return true
      messageWarning(hookTranslate(`chat.validation.${block.value}SendBlocked`))
      return false
    },
  }
}
