import { type InjectionKey, inject } from 'vue'
import type { ChatSendKeyMode } from './composer/useChatSendKeyPreference'
import type { AtMenuState } from './composer/useMentions'

/** What the chat box provides to its composer, through `useChatComposer`. */
export interface ChatInputContext {
  readonly contenteditable: 'true' | 'plaintext-only'
  readonly uploadFileType: readonly string[]
  /** The reason why the user is muted here; empty if they are not. */
  readonly chatStatusLabel: string
  /** The text in the message box. */
  readonly messageContent: string
  readonly isSendPending: boolean
  readonly sendKey: ChatSendKeyMode
  /** Open while the user chooses a member to mention. */
  readonly atMenu: AtMenuState | undefined
  readonly atKeyword: string

  /** Shows the reason if the user may not send to the open chat. */
  canSendMessage(): boolean
  toggleHistory(): void
  setMessageTextArea(element: unknown): void
  mineSend(): void
  insertFace(code: string): void
  handleSendKeyChange(key: string): void
  /** Focuses the message box, with the caret where it was. */
  writeOn(): void

  atEvent(): void
  atCallback(name: string): void
  closeAtMenu(): void
  handleEnter(event: KeyboardEvent): void
  handleDraftBlur(): void
  handlePaste(event: ClipboardEvent): void
  handleDragStart(event: DragEvent): void
  handleDragEnd(): void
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
