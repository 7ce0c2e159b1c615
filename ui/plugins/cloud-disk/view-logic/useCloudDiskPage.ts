import { type Ref, watch } from 'vue'
import type { CloudDiskPageKind } from './pageConfig'
import type { useCloudDiskBrowse } from './useCloudDiskBrowse'
import { useCloudDiskFileOps } from './useCloudDiskFileOps'

interface Options {
  kind: CloudDiskPageKind
  browse: ReturnType<typeof useCloudDiskBrowse>
  /** On a team disk; one's own is all one's own. */
  canWriteCurrentFolder?: Readonly<Ref<boolean>>
}

export type CloudDiskPage = ReturnType<typeof useCloudDiskPage>

/** All that a disk page shows and does, for `CloudDiskPage.vue`. */
export function useCloudDiskPage({ kind, browse, canWriteCurrentFolder }: Options) {
  const fileOps = useCloudDiskFileOps({ kind, browse, canWriteCurrentFolder })
  watch([browse.currentFolderId, browse.isSearching], fileOps.exitSelectionMode)
  return { kind, ...browse, ...fileOps }
}
