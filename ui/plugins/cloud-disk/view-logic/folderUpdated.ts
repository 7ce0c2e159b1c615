import { createEventHook } from '@vueuse/core'
import type { CloudDiskFolderItem } from '../types'

/** Triggered when the permissions of a folder were saved, so that every open view updates it. */
export const folderUpdated = createEventHook<CloudDiskFolderItem>()
