import { type BrowserWindow, type IpcMainEvent, type IpcMainInvokeEvent, ipcMain, type WebContents } from 'electron'
import type { Events, Replies, Requests } from '../bridge/channels'
import type { EventChannel, QueryChannel, RequestChannel } from '../bridge/desktopBridge'
import { isClientPage } from './clientPages'

/** Returns false for external pages, which may be in a window of the client or in a frame. */
const isFromClient = ({ senderFrame }: IpcMainEvent | IpcMainInvokeEvent): boolean =>
  senderFrame !== null && !senderFrame.parent && isClientPage(senderFrame.url)

export function onRequest<Channel extends RequestChannel>(
  channel: Channel,
  handle: (...values: Requests[Channel]) => void,
): void {
  ipcMain.on(channel, (event, ...values) => {
    if (isFromClient(event)) handle(...(values as Requests[Channel]))
  })
}

export function onQuery<Channel extends QueryChannel>(
  channel: Channel,
  answer: (page: WebContents) => Replies[Channel] | Promise<Replies[Channel]>,
): void {
  ipcMain.handle(channel, (event) => {
    if (!isFromClient(event)) throw new Error(`Not a page of the client: ${channel}`)
    return answer(event.sender)
  })
}

export function sendEvent<Channel extends EventChannel>(
  window: BrowserWindow,
  channel: Channel,
  ...values: Events[Channel]
): void {
  if (!window.isDestroyed()) window.webContents.send(channel, ...values)
}
