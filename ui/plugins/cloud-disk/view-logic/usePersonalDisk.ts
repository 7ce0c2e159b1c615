import { onMounted } from 'vue'
import { folderOfLink } from './folderOfLink'
import { useCloudDiskBrowse } from './useCloudDiskBrowse'
import { useCloudDiskPage } from './useCloudDiskPage'

/** The user's own disk; a link may lead into one of its folders. */
export function usePersonalDisk() {
  const browse = useCloudDiskBrowse({ kind: 'personal', initialFolderId: folderOfLink() })
  onMounted(browse.loadData)
  return useCloudDiskPage({ kind: 'personal', browse })
}
