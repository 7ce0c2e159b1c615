import { defineAsyncComponent } from 'vue'
import type { IGlobalComponentPlugin, IMessageListenerPlugin } from '@/plugins'
import { useMeetingDrawerStore } from './store/meetingDrawerStore'
import { useMeetingStore } from './store/meetingStore'
import {
  MeetingCloseListener,
  MeetingMessageListener,
  MeetingUpdateMasterListener,
  MeetingUpdateScreenListener,
} from './view-logic/meetingListeners'

class MeetingGlobalComponentPlugin implements IGlobalComponentPlugin {
  name = 'MeetingDrawer'
  component = defineAsyncComponent(() => import('./views/MeetingDrawer.vue'))
}

export const messageListenerPlugins = (): IMessageListenerPlugin[] => [
  MeetingCloseListener,
  MeetingUpdateScreenListener,
  MeetingUpdateMasterListener,
  MeetingMessageListener,
]

export const globalComponentPlugins = (): IGlobalComponentPlugin[] => [new MeetingGlobalComponentPlugin()]

export function endSession(): void {
  const store = useMeetingStore()
  store.leaveOpen?.('leave')
  store.reset()
  useMeetingDrawerStore().close()
}
