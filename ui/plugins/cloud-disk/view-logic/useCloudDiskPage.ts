import { onScopeDispose, type Ref, watch } from 'vue'
import { messageError } from '@/constants/toasts'
import { CloudDiskApiError } from '../api/CloudDiskApiError'
import { uploadsTo } from '../store/diskUploads'
import { preloadFileSizes } from '../utils/forEachYielding'
import { CLOUD_DISK_PAGE_CONFIG, type CloudDiskPageKind } from './pageConfig'
import type { useCloudDiskBrowse } from './useCloudDiskBrowse'
import { useCloudDiskFileOps } from './useCloudDiskFileOps'

interface Options {
  kind: CloudDiskPageKind
  browse: ReturnType<typeof useCloudDiskBrowse>
  /** Only for a team disk. */
  canWriteCurrentFolder?: Readonly<Ref<boolean>>
}

export type CloudDiskPage = ReturnType<typeof useCloudDiskPage>

/** The state and actions of `CloudDiskPage.vue`. */
export function useCloudDiskPage({ kind, browse, canWriteCurrentFolder }: Options) {
  const fileOps = useCloudDiskFileOps({ kind, browse, canWriteCurrentFolder })
  watch([browse.currentFolderId, browse.isSearching], fileOps.exitSelectionMode)

  const { queue, openPage } = uploadsTo(CLOUD_DISK_PAGE_CONFIG[kind].diskType)
  onScopeDispose(openPage(browse.loadData))

  return {
    kind,
    ...browse,
    ...fileOps,
    ...queue,
    /** Uploads to the folder that is open now, even if the user opens another one. */
    async enqueueUploadFiles(files: readonly File[]): Promise<void> {
      if (!fileOps.mayWrite('readonlyUploadFile')) return
      const folderId = browse.currentFolderId.value
      await preloadFileSizes(files)
      const filled = files.filter(({ size }) => size)
      if (filled.length < files.length) messageError(CloudDiskApiError.of('fileZero').message)
      await queue.enqueueFiles(filled, folderId)
    },
  }
}
