import { resolveShowVideo } from '@/config/sysConfig'
import { ChatType } from '@/enum'
import { useSysConfigStore } from '@/store/sysConfigStore'

/** Whether the user can start a call: with friends, if the server has calls. The browser client only receives calls. */
export const isCallOffered = (chatType: string): boolean =>
  import.meta.env.VITE_TYPE !== 'WEB' && chatType === ChatType.FRIEND && resolveShowVideo(useSysConfigStore().sysConfig)
