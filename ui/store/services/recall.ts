import { SendCode } from '@/enum'
import { useChatStore } from '@/store/chatStore'
import type { Message } from '@/types'
import { MessageBuilder } from '@/utils/MessageBuilder'
import { serverTime } from '@/utils/serverClock'

export const TWO_MINUTES = 120_000

/** Own messages can be taken back for a while, which the server measures by its own clock. */
export const canRecall = ({ mine, timestamp }: Message): boolean =>
  !!mine && !!timestamp && serverTime() < timestamp + TWO_MINUTES

/** Takes a message back, here at once. */
export function recallMessage(message: Message): void {
  MessageBuilder.send(SendCode.BACK, message)
  useChatStore().backMessage(message)
}
