/*
 * Checks the selection rules of useSelection without rendering a page. The helper open builds a
 * fresh selection over eight files and two folders, and the tests replay clicks on it and compare
 * the resulting ids.
 */
import { expect, test } from 'vitest'
import { effectScope, nextTick, shallowRef } from 'vue'
import type { CloudDiskFileItem, CloudDiskFolderItem } from '../types'
import { type HeldKeys, useSelection } from './useSelection'

const files = [...'abcdefgh'].map((id) => ({ id }) as CloudDiskFileItem)
const SHIFT = { shiftKey: true }
const CTRL = { ctrlKey: true }
const BOTH = { shiftKey: true, metaKey: true }

/**
 * The effect scope owns the watchers and computed values, which would otherwise need a component.
 */
const open = () => {
  const lists = {
    fileList: shallowRef(files),
    folderList: shallowRef([{ id: 'x' }, { id: 'y' }] as CloudDiskFolderItem[]),
  }
  const selection = effectScope().run(() => useSelection(lists as never)) as ReturnType<typeof useSelection>
  const click = (id: string, keys: HeldKeys = {}) =>
    selection.handleFileSelectClick({ id } as CloudDiskFileItem, lists.fileList.value, keys)
  // Joins the ids in the order they were added, so 'cb' and 'bc' are different results.
  return { ...lists, ...selection, click, chosen: () => [...selection.selectedFiles].join('') }
}

// Ranges are added in list order whichever way they run: f, then Shift+c, gives 'cdef'. The next
// Shift+a starts from c, not f, and gives 'abc'.
test.each<[string, [string, HeldKeys?][], string]>([
  ['a click chooses one alone', [['a'], ['b']], 'b'],
  ['a second one gives it up', [['a'], ['a']], ''],
  ['Ctrl adds and takes away', [['a'], ['c', CTRL], ['b', CTRL], ['a', CTRL]], 'cb'],
  ['Shift chooses from the last click on', [['f'], ['c', SHIFT]], 'cdef'],
  ['every click is a new beginning', [['f'], ['c', SHIFT], ['a', SHIFT]], 'abc'],
  ['both add the range', [['g'], ['a', CTRL], ['c', BOTH]], 'gabc'],
  [
    'without a beginning Shift means nothing',
    [
      ['c', SHIFT],
      ['c', SHIFT],
    ],
    'c',
  ],
])('%s', (_, clicks, chosen) => {
  const selection = open()
  for (const [id, keys] of clicks) selection.click(id, keys)
  expect(selection.chosen()).toBe(chosen)
})

test('deselects deleted files, and Shift still selects from the last clicked file', async () => {
  const selection = open()
  // Each Ctrl+click moves the starting point too, so it ends at e.
  for (const id of ['b', 'c', 'e']) selection.click(id, CTRL)
  for (const id of ['x', 'y']) selection.handleFolderSelectClick(id)
  selection.fileList.value = files.slice(2)
  selection.folderList.value = selection.folderList.value.slice(1)
  // The watchers that drop missing ids run only after the lists have changed, in the next flush.
  await nextTick()
  expect([selection.chosen(), [...selection.selectedFolders], selection.selectionCount.value]).toEqual(['ce', ['y'], 3])
  // Shift without Ctrl clears c first, then adds e to g.
  selection.click('g', SHIFT)
  expect(selection.chosen()).toBe('efg')
})
