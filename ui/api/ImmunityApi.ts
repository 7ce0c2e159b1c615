import type { Immunity } from '@/types'
import { path } from '@/utils/path'
import { FetchRequest } from './FetchRequest'

/** The user's muted chats. */
export class ImmunityApi {
  static url = '/tiq/server/immunity'

  static list(userId: string) {
    return FetchRequest.get<Immunity[]>(this.url + path`/${userId}`, true)
  }
  static save(userId: string, chatId: string) {
    return FetchRequest.post(this.url, JSON.stringify({ userId, chatId }), true)
  }
  static delete(userId: string, chatId: string) {
    return FetchRequest.del(this.url + path`/${userId}-${chatId}`, '', true)
  }
}
