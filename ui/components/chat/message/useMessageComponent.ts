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

/** Recalled messages are stored as "event", and a plug-in shows locations. */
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

/** Returns the component for a message's content. Its props are `message` and `history`. */
export const resolveMessageComponent = (messageType: string): Component =>
  Object.hasOwn(BASE_MESSAGE_COMPONENTS, messageType)
    ? BASE_MESSAGE_COMPONENTS[messageType as ShownType]
    : TiqPlugin.renderMessage(messageType)
