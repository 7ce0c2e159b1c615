import { onActivated, onBeforeUnmount, type Ref } from 'vue'
import type { Chat } from '@/types'

interface Options {
  chat: Readonly<Ref<Chat | null>>
  flushDraftSave(): void
  handleReceipt(): void
  setChatActive(isActive: boolean): void
}

/** Tells the chat store whether the conversation is before the user's eyes. */
export function useChatViewLifecycle({ chat, flushDraftSave, handleReceipt, setChatActive }: Options): void {
  onActivated(() => {
    if (!chat.value) return
    setChatActive(true)
    handleReceipt()
  })
  onBeforeUnmount(() => {
    flushDraftSave()
    setChatActive(false)
  })
}
