import { ChatType } from '@/enum'
import type { Group } from '@/types'
import { openToWrite } from '@/view-logic/chat/openToWrite'

/** Leads into the chat of a group, ready to write. */
export const openGroupChat = ({ id, name, avatar = '' }: Group): Promise<void> =>
  openToWrite({ id, name, avatar, type: ChatType.GROUP })
