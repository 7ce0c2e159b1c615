import { GroupApi } from '@/api/GroupApi'
import { isGroupAccessDeniedError } from '@/api/TiqApiError'
import { ChatType } from '@/enum'
import { hookTranslate } from '@/locales'
import type { Chat, Message } from '@/types'
import { useUserStore } from '../userStore'

interface ChatDetails extends Pick<Chat, 'name' | 'avatar'> {
  /** The user is no member of the group. */
  isDenied?: boolean
}

/** Chats that begin with a message: at first there is only an id. */
export class ChatRoomService {
  /** A chat that stands in the list until its name is known. */
  static createChatRoom({ chatId, chatType }: Pick<Message, 'chatId' | 'chatType'>): Chat {
    return { id: chatId, name: hookTranslate('message.loading'), avatar: '', type: chatType, unreadCount: 0 }
  }

  static isNamed = ({ name }: Chat): boolean => name !== hookTranslate('message.loading')

  /** Who or what the chat is with; nothing when that cannot be learned now. */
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
