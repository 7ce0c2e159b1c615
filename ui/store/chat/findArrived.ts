import { MessageApi } from '@/api/MessageApi'
import { LATEST_COUNT } from '@/constants/messages'
import type { Message } from '@/types'
import { isMessage, toMessage } from '@/utils/receivedMessage'

/** Enough to find a text, and short enough for an address. */
const SEARCHED_LENGTH = 50

const readAll = (answer: readonly Message[] = []): Message[] => answer.filter(isMessage).map(toMessage)

/**
 * Returns those of a chat's sent messages that its history has. Searches the latest messages and then, as many newer ones
 * may have come, those of the same type and text. Rejects without a response, and after a sign-out.
 */
export async function findArrived(sent: readonly Message[]): Promise<Message[]> {
  const [first] = sent
  if (!first) return []
  const { chatId, chatType, fromId } = first
  const latest = (await MessageApi.list(chatId, fromId, chatType, LATEST_COUNT)) ?? []
  const found = new Map(readAll(latest).map((message) => [message.id, message]))
  for (const { id, messageType, content = '' } of sent) {
    if (found.has(id) || latest.length < LATEST_COUNT) continue
    const searchText = [...content].slice(0, SEARCHED_LENGTH).join('')
    const search = { chatId, chatType, fromId, messageType, searchText, current: 1, size: LATEST_COUNT }
    for (const message of readAll((await MessageApi.page(search))?.records)) found.set(message.id, message)
  }
  return sent.flatMap(({ id }) => found.get(id) ?? [])
}
