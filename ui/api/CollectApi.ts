import type { Collect, Page } from '@/types'
import { path } from '@/utils/path'
import { FetchRequest } from './FetchRequest'

export const DEFAULT_PAGE_SIZE = 20

/** Empty filters are ignored. */
export interface CollectQuery {
  type?: string
  keyword?: string
  /** Notes that the user wrote, or messages collected in chats. */
  scope?: 'note' | 'chat' | ''
  /** From 1. */
  current?: number
  size?: number
}

const toCollectRequestBody = ({ createTime: _, extend, ...collect }: Collect): string =>
  // The server expects `extend` as a text, even if it returned an object.
  JSON.stringify({ ...collect, extend: extend && typeof extend === 'object' ? JSON.stringify(extend) : extend })

/** The user's favourites. */
export class CollectApi {
  static url = '/tiq/server/collects'

  static listPage({ type, keyword, scope, current = 1, size = DEFAULT_PAGE_SIZE }: CollectQuery = {}) {
    const query = new URLSearchParams()
    for (const [name, value] of Object.entries({ type, keyword: keyword?.trim(), scope })) {
      if (value) query.set(name, value)
    }
    query.set('current', String(current))
    query.set('size', String(size))
    return FetchRequest.get<Page<Collect>>(`${this.url}?${query}`, true)
  }

  static get(id: string) {
    return FetchRequest.get<Collect>(this.url + path`/${id}`, true)
  }
  static save(collect: Collect) {
    return FetchRequest.post(this.url, toCollectRequestBody(collect), true)
  }
  static update(collect: Collect) {
    return FetchRequest.put(this.url, toCollectRequestBody(collect), true)
  }
  static delete(id: string) {
    return FetchRequest.del(this.url + path`/${id}`, '', true)
  }
}
