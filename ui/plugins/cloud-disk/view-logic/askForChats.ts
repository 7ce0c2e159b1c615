import { openUserPicker } from '@/components/picker/openUserPicker'
import type { Chat } from '@/types'

/** Where something of the disk is to be sent. */
export type Target = Pick<Chat, 'id' | 'type'>

/** The picker is gone before anything is sent: how that went stands in the chats, or is said. */
export const askForChats = (send: (targets: Target[]) => Promise<void>): unknown =>
  openUserPicker({
    preset: 'imDefault',
    chooseCurrentUser: false,
    onConfirm(chosen) {
      void send(chosen.map(({ id, chatType }) => ({ id, type: chatType })))
    },
  })
