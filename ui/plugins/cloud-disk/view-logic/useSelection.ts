import { computed, ref, shallowReactive, watch } from 'vue'
import type { CloudDiskFileItem } from '../types'
import type { useCloudDiskBrowse } from './useCloudDiskBrowse'

/** The modifier keys of a click. */
export type HeldKeys = Partial<Pick<MouseEvent, 'shiftKey' | 'ctrlKey' | 'metaKey'>>

/** In the order of selection. A reactive set redraws only the rows that change, not thousands. */
export type SelectedIds = ReadonlySet<string>

const toggle = (ids: Set<string>, id: string): unknown => ids.delete(id) || ids.add(id)

function keepOnly(ids: Set<string>, items: readonly { id: string }[]): void {
  if (!ids.size) return
  const known = new Set(items.map(({ id }) => id))
  for (const id of ids) if (!known.has(id)) ids.delete(id)
}

/** The selected files and folders of a disk page. */
export function useSelection({
  fileList,
  folderList,
}: Pick<ReturnType<typeof useCloudDiskBrowse>, 'fileList' | 'folderList'>) {
  const selectionMode = ref(false)
  const selectedFiles = shallowReactive(new Set<string>())
  const selectedFolders = shallowReactive(new Set<string>())
  /** The file that was clicked last: a Shift+click selects from there. */
  let anchor: string | undefined

  function clearSelection(): void {
    selectedFiles.clear()
    selectedFolders.clear()
    anchor = undefined
  }

  // Deselect what a reload no longer lists.
  watch(fileList, (files) => keepOnly(selectedFiles, files))
  watch(folderList, (folders) => keepOnly(selectedFolders, folders))

  return {
    selectionMode,
    selectedFiles: selectedFiles as SelectedIds,
    selectedFolders: selectedFolders as SelectedIds,
    selectionCount: computed(() => selectedFiles.size + selectedFolders.size),
    clearSelection,
    enterSelectionMode(): void {
      selectionMode.value = true
    },
    exitSelectionMode(): void {
      selectionMode.value = false
      clearSelection()
    },
    /** Selects as a file manager does, with Shift and Ctrl; `files` are the listed ones. */
    handleFileSelectClick({ id }: CloudDiskFileItem, files: readonly CloudDiskFileItem[], keys: HeldKeys): void {
      const isAdded = keys.ctrlKey || keys.metaKey
      const start = keys.shiftKey ? files.findIndex((file) => file.id === anchor) : -1
      const end = files.findIndex((file) => file.id === id)
      const isOnlyOne = selectedFiles.size === 1 && selectedFiles.has(id)
      anchor = id
      if (start < 0 && isAdded) {
        toggle(selectedFiles, id)
        return
      }
      if (!isAdded) selectedFiles.clear()
      if (start >= 0)
        for (const file of files.slice(Math.min(start, end), Math.max(start, end) + 1)) selectedFiles.add(file.id)
      else if (!isOnlyOne) selectedFiles.add(id)
    },
    handleFolderSelectClick: (id: string): unknown => toggle(selectedFolders, id),
  }
}
