import { computed, ref } from 'vue'
import { STORAGE_KEYS } from '@/constants/storageKeys'
import { StorageService } from '@/utils/storage'

const SEND_KEY_MODES = ['enter', 'alt+enter'] as const
export type ChatSendKeyMode = (typeof SEND_KEY_MODES)[number]
const DEFAULT_SEND_KEY: ChatSendKeyMode = 'enter'

const isChatSendKeyMode = (value: unknown): value is ChatSendKeyMode =>
  SEND_KEY_MODES.includes(value as ChatSendKeyMode)

/** Which key sends a message and which one inserts a line break. Stored on this computer. */
export function useChatSendKeyPreference() {
  const stored = StorageService.readLocal(STORAGE_KEYS.preferences.sendKey)
  const sendKey = ref<ChatSendKeyMode>(isChatSendKeyMode(stored) ? stored : DEFAULT_SEND_KEY)

  return {
    sendKey,
    isEnterMode: computed(() => sendKey.value === 'enter'),
    handleSendKeyChange(key: string): void {
      if (!isChatSendKeyMode(key)) return
      sendKey.value = key
      StorageService.writeLocal(STORAGE_KEYS.preferences.sendKey, key)
    },
  }
}
