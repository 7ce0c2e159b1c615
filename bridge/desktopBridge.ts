import type { Events, Replies, Requests } from './channels'

export type RequestChannel = keyof Requests
export type QueryChannel = keyof Replies
export type EventChannel = keyof Events

/** `delivery` is Electron's event object, which pages ignore. */
export type EventListener<Channel extends EventChannel> = (delivery: unknown, ...values: Events[Channel]) => void

/** The messages that a page may exchange with the host. Each operation throws for a channel that is not on its list. */
export interface IpcBridge {
  send<Channel extends RequestChannel>(channel: Channel, ...values: Requests[Channel]): void
  invoke<Channel extends QueryChannel>(channel: Channel): Promise<Replies[Channel]>
  on<Channel extends EventChannel>(channel: Channel, listener: EventListener<Channel>): void
  once<Channel extends EventChannel>(channel: Channel, listener: EventListener<Channel>): void
  removeListener<Channel extends EventChannel>(channel: Channel, listener: EventListener<Channel>): void
  removeAllListeners(channel: EventChannel): void
}

export interface DesktopBridge {
  readonly ipcBridge: IpcBridge
  readonly process: { readonly platform: NodeJS.Platform }
}

declare global {
  /** Undefined in a browser. */
  var desktopBridge: DesktopBridge | undefined
}
