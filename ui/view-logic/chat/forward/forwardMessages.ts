import { SendCode } from '@/enum'
import { sendOptimisticMessage } from '@/store/services/optimisticSend'
import type { Message } from '@/types'
import { buildForwardWireMessage } from '@/utils/MessageBuilder'
import type { ForwardTarget } from './forwardTargets'

/** Sends a copy of each message to each chat. */
export function forwardMessages(messages: readonly Message[], targets: readonly ForwardTarget[]): void {
  // All are made before the first one leaves: if one can't be, a second try sends none twice.
  const copies = messages.flatMap((message) =>
    targets.map(({ id, type }) => buildForwardWireMessage(message, id, type)),
  )
  for (const copy of copies) sendOptimisticMessage(SendCode.MESSAGE, copy)
}
