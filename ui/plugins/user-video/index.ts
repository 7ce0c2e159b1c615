import { type Component, h } from 'vue'
import type { IChatViewPlugin, IMessageListenerPlugin, IMessageViewPlugin } from '@/plugins'
import { asyncMessageView } from '@/plugins/asyncMessageView'
import { useChatStore } from '@/store/chatStore'
import type { Chat } from '@/types'
import { useUserVideoStore } from './store/userVideoStore'
import { IMessageBusyListener, IMessageCallListener, IMessageCloseListener } from './view-logic/callListeners'
import { isCallOffered } from './view-logic/isCallOffered'
import { useVideoCalling } from './view-logic/openCall'

/** A toolbar button that calls the friend of the open chat. */
abstract class CallButton implements IChatViewPlugin {
  abstract readonly icon: string
  abstract readonly title: string
  protected abstract readonly showVideo: boolean

  isVisible = ({ type }: Chat): boolean => isCallOffered(type)

  handle(): void {
    const { chat } = useChatStore()
    if (chat) void useVideoCalling(chat.id, this.showVideo)
  }
}

class ChatVoiceViewPlugin extends CallButton {
  icon = 'icon-t-yuyintonghua'
  title = 'plugins.userVideo.actions.voiceCall'
  protected showVideo = false
}

class ChatVideoViewPlugin extends CallButton {
  icon = 'icon-t-shipintonghua1'
  title = 'plugins.userVideo.actions.videoCall'
  protected showVideo = true
}

const MessageVideoResult = asyncMessageView(
  () => import('./components/MessageVideoResult.vue'),
  () => h('div', { class: 'message-text' }, '\u00a0'),
)

class VideoMessagePlugin implements IMessageViewPlugin {
  messageType = 'video-result'
  renderMessage = (): Component => MessageVideoResult
}

export const chatViewPlugins = (): IChatViewPlugin[] => [new ChatVoiceViewPlugin(), new ChatVideoViewPlugin()]

export const messageViewPlugins = (): IMessageViewPlugin[] => [new VideoMessagePlugin()]

export const messageListenerPlugins = (): IMessageListenerPlugin[] => [
  new IMessageCallListener(),
  new IMessageCloseListener(),
  new IMessageBusyListener(),
]

export const endSession = (): Promise<void> => useUserVideoStore().hangUp('atOnce')
