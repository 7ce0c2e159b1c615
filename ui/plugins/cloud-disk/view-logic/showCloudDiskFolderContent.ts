/*
 * Provides the opener for the dialog with a folder's contents; the dialog's component comes
 * through a dynamic import.
 */
import { createModalOpener } from '@/view-logic/platform/createModalOpener'
import type { OpenedFolder } from './useCloudDiskFolderContentDialog'

export const showCloudDiskFolderContent = createModalOpener<{ [Key in keyof OpenedFolder]: OpenedFolder[Key] }>(
  () => import('../components/CloudDiskFolderContentDialog.vue'),
)
