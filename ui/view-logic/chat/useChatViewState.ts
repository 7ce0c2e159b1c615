import { computed, type Ref, ref, watch } from 'vue'
import { resolveUploadFileTypes } from '@/config/sysConfig'
import { messageWarning } from '@/constants/toasts'
import { ChatType, DictUtils } from '@/enum'
import { hookTranslate } from '@/locales'
import type { Chat, Group, SysConfig, User } from '@/types'

interface Options {
  chat: Readonly<Ref<Chat | null>>
  group: Readonly<Ref<Group | undefined>>
  isMaster: Readonly<Ref<boolean>>
  mutedUserIds: Readonly<Ref<readonly string[]>>
  sysConfig: Readonly<Ref<SysConfig>>
  user: Readonly<Ref<User | null>>
  isWeb: boolean
}

/** Whether the user may write in the open chat, what the header says about it, and what is open beside it. */
export function useChatViewState({ chat, group, isMaster, mutedUserIds, sysConfig, user, isWeb }: Options) {
  const isGroup = computed(() => chat.value?.type === ChatType.GROUP)
  const isEverybodyMuted = computed(
    () => isGroup.value && !isMaster.value && group.value?.prohibition === DictUtils.YES,
  )
  const isMutedAlone = computed(() => isGroup.value && mutedUserIds.value.includes(user.value?.id ?? ''))
  const isMutedToSend = computed(() => Boolean(user.value) && (isEverybodyMuted.value || isMutedAlone.value))

  /** What was said earlier is being looked up. */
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
    /** The side panel is open; every chat begins without it. */
    showRightBox,
    toggleShowRightBox(): void {
      showRightBox.value = !showRightBox.value
    },
    contenteditable: isWeb ? ('true' as const) : ('plaintext-only' as const),
    uploadFileType: computed(() => resolveUploadFileTypes(sysConfig.value.uploadType)),
    chatStatusLabel: computed(() => {
      if (isEverybodyMuted.value) return hookTranslate('chat.detail.prohibitionNotice')
      return isMutedAlone.value && !isMaster.value ? hookTranslate('chat.detail.mutedNotice') : ''
    }),
    /** Also tells the user why not. */
    canSendMessage(): boolean {
      if (!isMutedToSend.value) return true
      const reason = isEverybodyMuted.value ? 'prohibitionSendBlocked' : 'mutedSendBlocked'
      messageWarning(hookTranslate(`chat.validation.${reason}`))
      return false
    },
  }
}
