import { signInSignal } from '@/api/session'
import type { Message } from '@/types'
import { hasAllFiles } from '@/view-logic/chat/forward/hasAllFiles'
import { showForward } from './showForward'

/** Opens the forward drawer for one message, if its file is available. */
export async function forwardMessage(message: Message): Promise<void> {
  const signIn = signInSignal()
  if ((await hasAllFiles([message])) && !signIn.aborted) showForward([message])
}
