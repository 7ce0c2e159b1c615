import { FetchRequest } from '@/api/FetchRequest'
import type { ListPage } from '@/types'
import type { FileStore } from '../types'

export const DEFAULT_PAGE_SIZE = 100

/** Empty fields are ignored. */
export interface FileFilter {
  searchText?: string
  fromId?: string
  groupId?: string
  /** Files with any of these extensions. */
  ext?: readonly string[]
}

/** The files that were sent in the user's chats. */
export class FilesApi {
  static url = '/tiq/plugin/files'

  static list(pageNum = 1, pageSize = DEFAULT_PAGE_SIZE, { ext = [], ...filter }: FileFilter = {}) {
    const { searchText, fromId, groupId } = filter
    const query = new URLSearchParams({ pageNum: String(pageNum), pageSize: String(pageSize) })
    for (const [name, value] of Object.entries({ searchText, fromId, groupId })) if (value) query.set(name, value)
    for (const extension of ext) query.append('ext', extension)
    // Some servers don't decode "+" as a space.
    return FetchRequest.get<ListPage<FileStore>>(`${this.url}?${query.toString().replaceAll('+', '%20')}`, true)
  }

  /** Removes files from the user's list. */
  static delete(ids: readonly string[]) {
    return FetchRequest.del(this.url, JSON.stringify(ids), true)
  }
}
