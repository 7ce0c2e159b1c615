import { type InjectionKey, inject } from 'vue'
import type { ChatSendKeyMode } from './composer/useChatSendKeyPreference'
import type { AtMenuState } from './composer/useMentions'

/** What the composer's panel finds in the chat box around it; `useChatComposer` provides it. */
export interface ChatInputContext {
  readonly contenteditable: 'true' | 'plaintext-only'
  readonly uploadFileType: readonly string[]
  /** Why nothing can be sent here now; empty while the user may write. */
  readonly chatStatusLabel: string
  /** What the input holds, as the text that would be sent. */
  readonly messageContent: string
  readonly isSendPending: boolean
  readonly sendKey: ChatSendKeyMode
  /** Open while a member is being looked for. */
  readonly atMenu: AtMenuState | undefined
  readonly atKeyword: string

  /** Also tells the user why not. */
  canSendMessage(): boolean
  toggleHistory(): void
  setMessageTextArea(element: unknown): void
  mineSend(): void
  insertFace(code: string): void
  handleSendKeyChange(key: string): void
  /** Gives the keyboard back to the input, where the user was writing. */
  writeOn(): void

  atEvent(): void
  atCallback(name: string): void
  closeAtMenu(): void
  handleEnter(event: KeyboardEvent): void
  handleDraftBlur(): void
  handlePaste(event: ClipboardEvent): void
  handleDrag(event: DragEvent): void
  handleDrop(event: DragEvent): void
  chatRightEvent(event: MouseEvent): void
}

export const chatInputContextKey: InjectionKey<ChatInputContext> = Symbol('chatInputContext')

export function useChatInputContext(): ChatInputContext {
  const context = inject(chatInputContextKey, undefined)
  if (!context) {
    throw new Error('[useChatInputContext] chatInputContext 未注入，请确保组件位于 ChatBox 内')
  }
  return context
}
