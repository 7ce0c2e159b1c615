import { signInSignal } from '@/api/session'
import type { Message } from '@/types'
import { hasAllFiles } from '@/view-logic/chat/forward/hasAllFiles'
import { showForward } from './showForward'

/** Asks where a message is to go, unless its file can't be had. */
export async function forwardMessage(message: Message): Promise<void> {
  const signIn = signInSignal()
  if ((await hasAllFiles([message])) && !signIn.aborted) showForward([message])
}
