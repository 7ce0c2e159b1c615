import { defineComponent } from 'vue'
import { uploadsTo } from '../store/diskUploads'
import { CloudDiskType } from '../types'

/** Renders nothing. Restores the upload lists after sign-in, which warns of interrupted uploads on any page. */
export default defineComponent(() => {
  for (const diskType of Object.values(CloudDiskType)) uploadsTo(diskType)
  return () => null
})
