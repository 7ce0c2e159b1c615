import type { Message, ReadMark } from '../../ui/types'
import type { Practice } from './practice'
import type { Connection } from './sockets'
import { Refusal, readLanguage } from './texts'

/** What the server does with each frame of a signed-in client. */
export function answerFrames({ sockets, post, faults }: Practice) {
  sockets.receive = (connection, code, payload) => {
    const { signIn } = connection
    if (!signIn) return
    const message = payload as Message
    try {
      const errorCode = faults.frames.take(`${signIn.person.user.loginName} ${code}`)
      if (errorCode) return refuse(connection, code, errorCode, message)
      if (code === 'message') post.accept(signIn.person, message, connection.uuid)
      else if (code === 'back') post.recall(signIn.person, message)
      else if (code === 'read') post.read(signIn.person, payload as ReadMark)
      else if (code === 'locale-update') connection.language = readLanguage((payload as { lang: string }).lang)
      else if (code !== 'ack') console.warn(`No answer to the frame "${code}"`)
    } catch (error) {
      if (!(error instanceof Refusal)) console.error(error)
      refuse(connection, code, error instanceof Refusal ? error.errorCode : 'INTERNAL_ERROR', message)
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
