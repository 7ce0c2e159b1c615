import { ChatType } from '@/enum'
import type { Group } from '@/types'
import { openToWrite } from '@/view-logic/chat/openToWrite'

/** Opens the chat of a group and focuses the input. */
export const openGroupChat = ({ id, name, avatar = '' }: Group): Promise<void> =>
  openToWrite({ id, name, avatar, type: ChatType.GROUP })
