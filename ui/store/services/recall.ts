import { WS_CONFIG } from '@/api/WsApi'
import { SendCode } from '@/enum'
import { useChatStore } from '@/store/chatStore'
import type { Message } from '@/types'
import { serverTime } from '@/utils/serverClock'
import { MessageBuilder } from './MessageBuilder'
import { getPendingChatUpload } from './pendingUploads'
import { forgetUnsent } from './unsentMessages'

export const TWO_MINUTES = 120_000

/** By then it is known that a line is dead, and that what was written to it may be lost. */
const LINE_KNOWN_MS = WS_CONFIG.TIMEOUT + WS_CONFIG.TIMEOUT_ERROR + WS_CONFIG.RETRY_INTERVAL

/** What has failed on its way is with nobody else. */
const isSent = ({ id, localStatus }: Message): boolean =>
  localStatus !== 'failed' || !!getPendingChatUpload(id)?.accepted

/** Own messages can be taken back for a while, which the server measures by its own clock; those that failed always. */
export const canRecall = (message: Message): boolean => {
  const { mine, timestamp } = message
  return !!mine && (!isSent(message) || (!!timestamp && serverTime() < timestamp + TWO_MINUTES))
}

/** Takes a message back: here at once, and with everybody else when the server hears of it, which never answers. */
export function recallMessage(message: Message): void {
  const { id, chatId } = message
  const chatStore = useChatStore()
  const isStillSent = (): boolean => isSent(chatStore.getMessage(id, chatId) ?? message)
  if (isStillSent()) {
    MessageBuilder.send(SendCode.BACK, message, {
      key: `${SendCode.BACK} ${id}`,
      isWanted: (writtenAgo = 0) => writtenAgo < LINE_KNOWN_MS && isStillSent(),
    })
  }
  forgetUnsent(id)
  chatStore.backMessage(message)
}
