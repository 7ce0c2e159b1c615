import type { Component } from 'vue'
import { MessageType } from '@/enum'
import { TiqPlugin } from '@/plugins'
import './messages.css'
import ChatMessageSendStatus from './ChatMessageSendStatus.vue'
import ChatMessageUser from './ChatMessageUser.vue'
import MessageEvent from './MessageEvent.vue'
import MessageFile from './MessageFile.vue'
import MessageForward from './MessageForward.vue'
import MessageImage from './MessageImage.vue'
import MessageText from './MessageText.vue'
import MessageVideo from './MessageVideo.vue'
import MessageVoice from './MessageVoice.vue'

export { ChatMessageSendStatus, ChatMessageUser }

const BASE_MESSAGE_COMPONENTS: ReadonlyMap<string, Component> = new Map<string, Component>([
  [MessageType.TEXT, MessageText],
  [MessageType.IMAGE, MessageImage],
  [MessageType.FILE, MessageFile],
  [MessageType.VOICE, MessageVoice],
  [MessageType.VIDEO, MessageVideo],
  [MessageType.EVENT, MessageEvent],
  [MessageType.FORWARD, MessageForward],
])

/** The view of a message's body; it is given `message` and `history`. */
export const resolveMessageComponent = (messageType: string): Component =>
  BASE_MESSAGE_COMPONENTS.get(messageType) ?? TiqPlugin.renderMessage(messageType)
