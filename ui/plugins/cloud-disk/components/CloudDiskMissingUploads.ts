import { defineComponent } from 'vue'
import { uploadsTo } from '../store/diskUploads'
import { CloudDiskType } from '../types'

/** Draws nothing: opens the upload lists after sign-in, so that the user hears of interrupted uploads on any page. */
export default defineComponent(() => {
  for (const diskType of Object.values(CloudDiskType)) uploadsTo(diskType)
  return () => null
})
