import { type FunctionalComponent, h } from 'vue'
import { hookTranslate } from '@/locales'

/** Stands in for a message of a type that this client can't show. */
export const MessageUnKnown: FunctionalComponent = () =>
  h('div', { class: 'message-text' }, hookTranslate('chat.message.unsupportedType'))
MessageUnKnown.inheritAttrs = false
