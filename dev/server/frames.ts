/*
 * Takes the frames that arrive on a connection and hands each to the first route with the same
 * code, together with the person signed in there. A planned fault is looked up first; it ends,
 * like a thrown error, in a `send-error` that names the message concerned.
 */
import type { Message } from '../../ui/types'
import type { Practice } from './practice'
import type { FrameRoute } from './router'
import type { Connection } from './state/sockets'
import { Refusal } from './texts'

/** Passes each frame of a signed-in client to its service. */
export function answerFrames({ sockets, faults }: Practice, routes: FrameRoute[]) {
  sockets.receive = (connection, code, message) => {
    const me = connection.person
    if (!me) return
    try {
      // Taking a fault uses it up: one planned once for "emma message" refuses one frame, and the
      // next reaches its route.
      const errorCode = faults.frames.take(`${me.user.loginName} ${code}`)
      if (errorCode) return refuse(connection, code, errorCode, message as Message)
      const route = routes.find((candidate) => candidate.code === code)
      if (route) route.take({ me, message, connection })
      else console.warn(`No answer to the frame "${code}"`)
    } catch (error) {
      // A Refusal keeps its own error code; other errors are logged and reach the client as
      // INTERNAL_ERROR.
      if (!(error instanceof Refusal)) console.error(error)
      refuse(connection, code, error instanceof Refusal ? error.errorCode : 'INTERNAL_ERROR', message as Message)
    }
  }
}

const refuse = (connection: Connection, originalCode: string, errorCode: string, message: Message) =>
  connection.refuse('send-error', errorCode, {
    fullErrorCode: `MSG_${errorCode}`,
    originalCode,
    chatId: message.chatId,
    chatType: message.chatType,
    messageId: message.id,
  })
