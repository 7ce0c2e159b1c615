import { onMounted } from 'vue'
import { useRoute } from 'vue-router'
import { useCloudDiskBrowse } from './useCloudDiskBrowse'
import { useCloudDiskPage } from './useCloudDiskPage'

/** The user's own disk; a link may lead into one of its folders. */
export function usePersonalDisk() {
  const { folderId } = useRoute().query
  const browse = useCloudDiskBrowse({
    kind: 'personal',
    initialFolderId: typeof folderId === 'string' ? folderId : undefined,
  })
  onMounted(browse.loadData)
  return useCloudDiskPage({ kind: 'personal', browse })
}
