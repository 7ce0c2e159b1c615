import type { Ref } from 'vue'
import type { Chat, User } from '@/types'

interface Options {
  chat: Readonly<Ref<Chat | null>>
  /** The members of the open group. */
  users: Readonly<Ref<readonly User[]>>
  isMaster: Readonly<Ref<boolean>>
  isValidatedUser: Readonly<Ref<boolean>>
  uploadFileType: Readonly<Ref<readonly string[]>>
  chatStatusLabel: Readonly<Ref<string>>
  contenteditable: 'true' | 'plaintext-only'
  canSendMessage(): boolean
  toggleHistory(): void
}

interface Composer {
  /** Two-way model of the panel. */
  showFace: Ref<boolean>
  /** Mentions a member from outside the input. */
  atNameCallback(name: string): void
  /** Keeps what the input holds as the draft of the open chat, at once. */
  flushDraftSave(): void
  /** Keeps the draft of the chat before and puts that of the next one into the input. */
  changeComposer(next: Chat, previous?: Chat): void
}

/** Everything behind the composer's panel; a chat box calls it once and provides its context by it. */
export declare function useChatComposer(options: Options): Composer
