import { MessageType } from '@/enum'

interface MessageTypeInfo {
  /** Catalogue key of the text that chat lists show. Without one they show the message's content. */
  preview?: string
  /** Catalogue key of the text that the card of a forwarded bundle shows. */
  bundleLabel?: string
  /** Estimated height of its row until the row is drawn. That of a text depends on its length. */
  rowHeight: number | 'text'
  /** Its file is uploaded after the message was sent. */
  hasFile?: true
  /** Icon of its filter in the favourites. Users can only search for types that have one. */
  filterIcon?: string
  /** Fields of `extend` that name a favourite without a content, best first. */
  nameFields?: readonly string[]
  /** A plug-in shows it. */
  isPlugin?: true
}

/** All that lists and searches need to know about each type of message. The order is that of the filters. */
export const MESSAGE_TYPES: Readonly<Record<MessageType, MessageTypeInfo>> = {
  [MessageType.TEXT]: { rowHeight: 'text', filterIcon: 'icon-t-24gl-fileText' },
  [MessageType.IMAGE]: {
    preview: 'message.preview.image',
    bundleLabel: 'chat.forward.preview.image',
    rowHeight: 240,
    hasFile: true,
    filterIcon: 'icon-t-tupian1',
    nameFields: ['url'],
  },
  [MessageType.FILE]: {
    preview: 'message.preview.file',
    bundleLabel: 'chat.forward.preview.file',
    rowHeight: 96,
    hasFile: true,
    filterIcon: 'icon-t-wj-wjj',
    nameFields: ['fileName', 'url'],
  },
  [MessageType.VOICE]: {
    preview: 'message.preview.voice',
    bundleLabel: 'chat.forward.preview.voice',
    rowHeight: 88,
    filterIcon: 'icon-t-yuyin',
    nameFields: ['url'],
  },
  [MessageType.VIDEO]: {
    preview: 'message.preview.video',
    bundleLabel: 'chat.forward.preview.video',
    rowHeight: 240,
    hasFile: true,
    filterIcon: 'icon-t-dianyingshipin',
    nameFields: ['url'],
  },
  [MessageType.EVENT]: { bundleLabel: 'chat.forward.preview.event', rowHeight: 40 },
  [MessageType.BACK]: { preview: 'message.recall', rowHeight: 'text' },
  [MessageType.FORWARD]: {
    preview: 'message.preview.forward',
    bundleLabel: 'chat.forward.preview.forward',
    rowHeight: 112,
    filterIcon: 'icon-t-duihuaxinxi',
  },
  [MessageType.LOCATION]: { rowHeight: 160, isPlugin: true },
}

/** The types with their details, in the order of the filters. */
export const listMessageTypes = (): [MessageType, MessageTypeInfo][] =>
  Object.entries(MESSAGE_TYPES) as [MessageType, MessageTypeInfo][]

/** Returns an empty object for types that only plug-ins know. */
export const messageTypeInfo = (type: string): Partial<MessageTypeInfo> =>
  Object.hasOwn(MESSAGE_TYPES, type) ? MESSAGE_TYPES[type as MessageType] : {}
