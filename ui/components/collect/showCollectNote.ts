import type { Collect } from '@/types'
import { mountModalApp } from '@/view-logic/platform/mountModalApp'
import CollectNote from './CollectNote.vue'

/** Asks for a new note, or for another text of a favourite; `onSaved` hears of it when the server has it. */
export function showCollectNote(onSaved: () => unknown, collect?: Collect): void {
  mountModalApp(CollectNote, { collect, onSaved })
}
