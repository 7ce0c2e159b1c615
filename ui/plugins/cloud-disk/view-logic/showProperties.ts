/*
 * Provides the opener for the properties dialog of a file or folder, loaded through a dynamic
 * import.
 */
import { createModalOpener } from '@/view-logic/platform/createModalOpener'
import type { CloudDiskFileItem, CloudDiskFolderItem } from '../types'

export const showProperties = createModalOpener<{ item: CloudDiskFileItem | CloudDiskFolderItem }>(
  () => import('../components/CloudDiskPropertiesModal.vue'),
)
