import { onBeforeUnmount, onMounted } from 'vue'

interface Options {
  flushDraftSave(): void
  handleReceipt(): void
  setChatActive(isActive: boolean): void
}

/** Sets in the chat store whether a chat is visible. */
export function useChatViewLifecycle({ flushDraftSave, handleReceipt, setChatActive }: Options): void {
  onMounted(() => {
    setChatActive(true)
    handleReceipt()
  })
  onBeforeUnmount(() => {
    flushDraftSave()
    setChatActive(false)
  })
}
