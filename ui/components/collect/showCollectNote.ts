import type { Collect } from '@/types'
import { mountModalApp } from '@/view-logic/platform/mountModalApp'
import CollectNote from './CollectNote.vue'

/** Asks for a new note or for the new text of a favourite. `onChanged` runs when the list is out of date. */
export function showCollectNote(onChanged: () => unknown, collect?: Collect): void {
  mountModalApp(CollectNote, { collect, onChanged })
}
