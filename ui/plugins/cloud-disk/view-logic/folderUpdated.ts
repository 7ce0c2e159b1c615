import { createEventHook } from '@vueuse/core'
import type { CloudDiskFolderItem } from '../types'

/** A folder has other rights now. Whoever shows it hears of it, wherever they were changed. */
export const folderUpdated = createEventHook<CloudDiskFolderItem>()
