import { MessageApi } from '@/api/MessageApi'
import { LATEST_COUNT } from '@/constants/messages'
import type { Message } from '@/types'
import { isMessage, toMessage } from '@/utils/receivedMessage'

/** Returns which of these messages of one chat the server has. Rejects without a response, and after a sign-out. */
export async function findArrived(sent: readonly Message[]): Promise<Message[]> {
  const [first] = sent
  if (!first) return []
  const { chatId, chatType, fromId } = first
  const start = Math.min(...sent.map(({ timestamp = 0 }) => timestamp))
  for (let count = LATEST_COUNT; ; count *= 2) {
    const answer = (await MessageApi.list(chatId, fromId, chatType, count)) ?? []
    const latest = answer.filter(isMessage).map(toMessage)
    const isFarEnough = answer.length < count || latest.some(({ timestamp = 0 }) => timestamp < start)
    if (isFarEnough) return latest.filter(({ id }) => sent.some((message) => message.id === id))
  }
}
