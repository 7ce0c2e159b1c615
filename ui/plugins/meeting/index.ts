import { type Component, defineAsyncComponent, h } from 'vue'
import { resolveShowMeeting } from '@/config/sysConfig'
import type {
  IChatViewPlugin,
  IGlobalComponentPlugin,
  IHomeViewPlugin,
  IMessageListenerPlugin,
  IMessageViewPlugin,
} from '@/plugins'
import { useChatStore } from '@/store/chatStore'
import { useSysConfigStore } from '@/store/sysConfigStore'
import { useMeetingDrawerStore } from './store/meetingDrawerStore'
import { useMeetingStore } from './store/meetingStore'
import { SendCodeMeeting } from './types'
import { useCreateMeeting } from './view-logic/createMeeting'
import {
  MeetingCloseListener,
  MeetingMessageListener,
  MeetingUpdateMasterListener,
  MeetingUpdateScreenListener,
} from './view-logic/meetingListeners'

/** The browser client can join meetings, but not create them. */
const isVisible = (): boolean =>
  import.meta.env.VITE_TYPE !== 'WEB' && resolveShowMeeting(useSysConfigStore().sysConfig)

class MeetingHomeViewPlugin implements IHomeViewPlugin {
  component = defineAsyncComponent(() => import('./components/MeetingHomeEntry.vue'))
  isVisible = isVisible
}

/** A toolbar button that creates a meeting with the members of the open chat. */
class MeetingCreatePlugin implements IChatViewPlugin {
  icon = 'icon-t-shipinhuiyi'
  title = 'plugins.meeting.title'
  isVisible = isVisible

  handle(): void {
    const { chat } = useChatStore()
    if (chat) void useCreateMeeting(chat.type, chat.id)
  }
}

const MessageMeeting = defineAsyncComponent({
  loader: () => import('./components/MessageMeeting.vue'),
  // The height of the card, so that the messages below do not move when it loads.
  loadingComponent: () => h('div', { class: 'message-card', style: { height: '14.8rem' } }),
  delay: 0,
})

class MeetingMessagePlugin implements IMessageViewPlugin {
  messageType = SendCodeMeeting.MEETING
  renderMessage = (): Component => MessageMeeting
}

class MeetingGlobalComponentPlugin implements IGlobalComponentPlugin {
  name = 'MeetingDrawer'
  component = defineAsyncComponent(() => import('./views/MeetingDrawer.vue'))
}

export const homeViewPlugins = (): IHomeViewPlugin[] => [new MeetingHomeViewPlugin()]

export const chatViewPlugins = (): IChatViewPlugin[] => [new MeetingCreatePlugin()]

export const messageViewPlugins = (): IMessageViewPlugin[] => [new MeetingMessagePlugin()]

export const messageListenerPlugins = (): IMessageListenerPlugin[] => [
  MeetingCloseListener,
  MeetingUpdateScreenListener,
  MeetingUpdateMasterListener,
  MeetingMessageListener,
]

export const globalComponentPlugins = (): IGlobalComponentPlugin[] => [new MeetingGlobalComponentPlugin()]

export async function endSession(): Promise<void> {
  const store = useMeetingStore()
  const isOver = store.leaveOpen?.('leave')
  store.reset()
  useMeetingDrawerStore().close()
  await isOver
}
