import type { Page, SensitiveWordHit, SensitiveWordItem } from '@/types'
import { path, toQuery } from '@/utils/path'
import { FetchRequest } from './FetchRequest'

/** Empty filters are ignored. */
export interface SensitiveWordHitQuery {
  word: string
  username?: string
  nickname?: string
  /** "2026-03-02 09:30:00" */
  startTime?: string
  endTime?: string
  /** From 1. */
  pageNum: number
  pageSize: number
}

/** The list of sensitive words and the messages that contain them. */
export class SensitiveWordApi {
  static url = '/tiq/server/sys/sensitive-words'

  static page(keyword: string, pageNum: number, pageSize: number) {
    const query = toQuery({ pageNum, pageSize }, { keyword: keyword.trim() })
    return FetchRequest.get<Page<SensitiveWordItem>>(`${this.url}?${query}`, true)
  }
  static create(word: string) {
    return FetchRequest.post(`${this.url}?${toQuery({ word: word.trim() })}`, '', true)
  }
  static remove(id: string) {
    return FetchRequest.del(this.url + path`/${id}`, '', true)
  }

  static hitRecords({ pageNum, pageSize, word, username, nickname, startTime, endTime }: SensitiveWordHitQuery) {
    const filters = { word, username, nickname, startTime, endTime }
    const trimmed = Object.fromEntries(Object.entries(filters).map(([name, value]) => [name, value?.trim()]))
    return FetchRequest.get<Page<SensitiveWordHit>>(`${this.url}/hits?${toQuery({ pageNum, pageSize }, trimmed)}`, true)
  }
}
