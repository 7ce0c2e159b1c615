import { FetchRequest } from '@/api/FetchRequest'
import { path } from '@/utils/path'
import type { SolitaireItem } from '../types'

export class SolitaireApi {
  static url = '/tiq/plugin/solitaire'

  /** Adds to a list, which an unknown id starts. The answer is the whole list, with what others have added. */
  static join(solitaireId: string, content: readonly string[]) {
    return FetchRequest.post<SolitaireItem[]>(this.url + path`/${solitaireId}`, JSON.stringify({ content }), true)
  }
}
