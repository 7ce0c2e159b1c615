import { SendCode } from '@/enum'
import { sendOptimisticMessage } from '@/store/services/optimisticSend'
import { useUserStore } from '@/store/userStore'
import type { Message } from '@/types'
import { buildForwardWireMessage } from '@/utils/MessageBuilder'
import type { ForwardTarget } from './forwardTargets'

/** Sends a copy of each message to each chat. */
export async function forwardMessages(messages: readonly Message[], targets: readonly ForwardTarget[]): Promise<void> {
  const userStore = useUserStore()
  const userId = userStore.user?.id
  // All are made before the first one leaves: if one can't be, a second try sends none twice.
  const copies = messages.map((message) => targets.map(({ id, type }) => buildForwardWireMessage(message, id, type)))
  for (const sameCopies of copies) {
    for (const copy of sameCopies) sendOptimisticMessage(SendCode.MESSAGE, copy)
    // Hundreds of them at once would hold up the window.
    await new Promise((resolve) => setTimeout(resolve))
    if (userStore.user?.id !== userId) throw new Error('The sign-in has ended on the way')
  }
}
