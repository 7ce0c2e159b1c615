import { MESSAGE_SENDING_TIMEOUT_MS } from '@/constants/messages'

/** Sent messages that wait for their echo. The timers live as long as the page, beside the stores. */
const sendingTimeouts = new Map<string, ReturnType<typeof setTimeout>>()

export const isWaitingForEcho = (messageId: string): boolean => sendingTimeouts.has(messageId)

export function clearSendingTimeout(messageId: string): void {
  clearTimeout(sendingTimeouts.get(messageId))
  sendingTimeouts.delete(messageId)
}

export function clearAllSendingTimeouts(): void {
  for (const messageId of [...sendingTimeouts.keys()]) clearSendingTimeout(messageId)
}

export function startSendingTimeout(messageId: string, expire: () => void): void {
  clearSendingTimeout(messageId)
  const timer = setTimeout(() => {
    sendingTimeouts.delete(messageId)
    expire()
  }, MESSAGE_SENDING_TIMEOUT_MS)
  sendingTimeouts.set(messageId, timer)
}
