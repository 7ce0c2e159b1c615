import { STORAGE_KEYS } from '@/constants/storageKeys'
import { useUserStore } from '@/store/userStore'
import { StorageService } from '@/utils/storage'
import { CloudDiskType } from '../types'

/** A file or folder that didn't get to the disk. Without a reason its upload was interrupted. */
export interface MissingUpload {
  fileName: string
  errorMessage?: string
}

const keyOf = (diskType: CloudDiskType): string =>
  `${STORAGE_KEYS.preferences.missingUploadsPrefix}:${useUserStore().user?.id}:${diskType}`

/** Keeps the missing uploads of the signed-in user on this computer, where they outlast the client. */
export function createMissingUploads(diskType: CloudDiskType) {
  const key = keyOf(diskType)
  return {
    read(): MissingUpload[] {
      const uploads = StorageService.readJson('local', key)
      return Array.isArray(uploads) ? uploads : []
    },
    write(uploads: readonly MissingUpload[]): void {
      if (uploads.length) StorageService.writeJson('local', key, uploads)
      else StorageService.removeLocal(key)
    },
  }
}

export const hasMissingUploads = (): boolean =>
  Object.values(CloudDiskType).some((diskType) => StorageService.readLocal(keyOf(diskType)))
