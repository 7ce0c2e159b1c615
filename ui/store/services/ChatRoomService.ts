import { GroupApi } from '@/api/GroupApi'
import { isGroupAccessDeniedError } from '@/api/TiqApiError'
import { ChatType } from '@/enum'
import { hookTranslate } from '@/locales'
import type { Chat, Message } from '@/types'
import { useUserStore } from '../userStore'

interface ChatDetails extends Pick<Chat, 'name' | 'avatar'> {
  /** True if the user isn't a member of the group. */
  isDenied?: boolean
}

/** Creates chats for messages whose chat isn't in the list yet. */
export class ChatRoomService {
  /** Unless the user is known, the name is a placeholder until it is loaded. */
  static createChatRoom({ chatId: id, chatType: type }: Pick<Message, 'chatId' | 'chatType'>): Chat {
    const { userMap, getDisplayName } = useUserStore()
    const name = (userMap.has(id) && getDisplayName(id)) || hookTranslate('message.loading')
    return { id, name, avatar: userMap.get(id)?.avatar ?? '', type, unreadCount: 0 }
  }

  static isNamed = ({ name }: Chat): boolean => name !== hookTranslate('message.loading')

  /** Loads name and avatar of the friend or group; null if that fails. */
  static async loadDetails({ id, type }: Pick<Chat, 'id' | 'type'>): Promise<ChatDetails | null> {
    try {
      return type === ChatType.FRIEND ? await this.loadFriend(id) : await this.loadGroup(id)
    } catch (error) {
      console.error('Details of a chat not loaded:', error)
      return null
    }
  }

  private static async loadFriend(id: string): Promise<ChatDetails> {
    const users = useUserStore()
    const { avatar = '' } = await users.fetchUser(id)
    return { name: users.getDisplayName(id), avatar }
  }

  private static async loadGroup(id: string): Promise<ChatDetails> {
    try {
      const { name, avatar = '' } = await GroupApi.get(id)
      return { name, avatar }
    } catch (error) {
      if (!isGroupAccessDeniedError(error)) throw error
      return { name: hookTranslate('chat.detail.notGroupMemberTitle'), avatar: '', isDenied: true }
    }
  }
}
