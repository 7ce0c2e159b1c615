import type { Events, INVOKE_CHANNELS, LISTEN_CHANNELS, Replies, Requests, SEND_CHANNELS } from './channels'

export type RequestChannel = (typeof SEND_CHANNELS)[number]
export type QueryChannel = (typeof INVOKE_CHANNELS)[number]
export type EventChannel = (typeof LISTEN_CHANNELS)[number]

/** The first value stands for the delivery itself; the event's own values follow. */
export type EventListener<Channel extends EventChannel> = (delivery: unknown, ...values: Events[Channel]) => void

/** The guarded channel between a page and the host: a message that is not on the list of an operation makes it throw. */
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
  /** Absent in a page outside the desktop host. */
  var desktopBridge: DesktopBridge | undefined
}
