import { openUserPicker } from '@/components/picker/openUserPicker'
import type { Chat } from '@/types'

/** A chat that files or folders are sent to. */
export type Target = Pick<Chat, 'id' | 'type'>

/** Opens the chat picker. It closes before `send` runs, which reports its own failures. */
export const openUserChooseForForward = (send: (targets: Target[]) => Promise<void>): unknown =>
  openUserPicker({
    preset: 'imDefault',
    chooseCurrentUser: false,
    onConfirm(chosen) {
      void send(chosen.map(({ id, chatType }) => ({ id, type: chatType })))
    },
  })
