import { findRecord, readText } from '@/utils/readRecord'
import type { Solitaire, SolitaireItem } from '../types'

const readItems = (items: unknown): SolitaireItem[] =>
  (Array.isArray(items) ? items : []).flatMap((item: unknown) => {
    const entry = findRecord(item)
    return entry ? { username: readText(entry.username), content: readText(entry.content) } : []
  })

/** Reads the list of a card. Tolerates missing and malformed fields; undefined if there is no readable record. */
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
