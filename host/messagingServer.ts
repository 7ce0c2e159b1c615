import { IpcChannel } from '../bridge/channels'
import { onRequest } from './messages'

let hostName: string | undefined

/** Call it before any page is loaded: pages tell the server's address at once, and again when the user changes it. */
export const followMessagingServer = (): void =>
  onRequest(IpcChannel.SERVER_ADDRESS, (address) => {
    hostName = URL.parse(address)?.hostname
  })

/** Returns true for all ports of the messaging server. */
export const isOnMessagingServer = (address: string): boolean => URL.parse(address)?.hostname === hostName
