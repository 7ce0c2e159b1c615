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

/** Recalled messages arrive here as "event", and places belong to a plug-in. */
type ShownType = Exclude<MessageType, typeof MessageType.BACK | typeof MessageType.LOCATION>

const BASE_MESSAGE_COMPONENTS: Readonly<Record<ShownType, Component>> = {
  [MessageType.TEXT]: MessageText,
  [MessageType.IMAGE]: MessageImage,
  [MessageType.FILE]: MessageFile,
  [MessageType.VOICE]: MessageVoice,
  [MessageType.VIDEO]: MessageVideo,
  [MessageType.EVENT]: MessageEvent,
  [MessageType.FORWARD]: MessageForward,
}

/** The view of a message's body; it is given `message` and `history`. */
export const resolveMessageComponent = (messageType: string): Component =>
  Object.hasOwn(BASE_MESSAGE_COMPONENTS, messageType)
    ? BASE_MESSAGE_COMPONENTS[messageType as ShownType]
    : TiqPlugin.renderMessage(messageType)
