import { FetchRequest } from '@/api/FetchRequest'
import { path } from '@/utils/path'
import type { SolitaireItem } from '../types'

export class SolitaireApi {
  static url = '/tiq/plugin/solitaire'

  /** Adds entries to a list, or starts one if the id is new. Returns the whole list, including others' entries. */
  static join(solitaireId: string, content: readonly string[]) {
    return FetchRequest.post<SolitaireItem[]>(this.url + path`/${solitaireId}`, JSON.stringify({ content }), true)
  }
}
