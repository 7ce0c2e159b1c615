import { onMounted } from 'vue'
import { useCloudDiskBrowse } from './useCloudDiskBrowse'
import { useCloudDiskPage } from './useCloudDiskPage'
import { useLinkedFolderId } from './useLinkedFolderId'

/** The page of the user's own disk. Its address may name a folder. */
export function usePersonalDisk() {
  const browse = useCloudDiskBrowse({ kind: 'personal', initialFolderId: useLinkedFolderId() })
  onMounted(browse.loadData)
  return useCloudDiskPage({ kind: 'personal', browse })
}
