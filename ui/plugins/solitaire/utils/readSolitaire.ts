import { findRecord, readText } from '@/utils/readRecord'
import type { Solitaire, SolitaireItem } from '../types'

const readItems = (items: unknown): SolitaireItem[] =>
  (Array.isArray(items) ? items : []).flatMap((item: unknown) => {
    const entry = findRecord(item)
    return entry ? { username: readText(entry.username), content: readText(entry.content) } : []
  })

/** The list on a card, whatever was sent in its place; none when the card carries nothing that can be read. */
export function readSolitaire(extend: unknown): Solitaire | undefined {
  const record = findRecord(extend)
  return (
    record && {
      fromId: readText(record.fromId),
      solitaireId: readText(record.solitaireId),
      items: readItems(record.items),
    }
  )
}
