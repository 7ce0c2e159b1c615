import { resolveShowVideo } from '@/config/sysConfig'
import { ChatType } from '@/enum'
import { useSysConfigStore } from '@/store/sysConfigStore'

/** Friends call each other, where the server has calls. Who uses a browser is called, and calls nobody. */
export const isCallOffered = (chatType: string): boolean =>
  import.meta.env.VITE_TYPE !== 'WEB' && chatType === ChatType.FRIEND && resolveShowVideo(useSysConfigStore().sysConfig)
