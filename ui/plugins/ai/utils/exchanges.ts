import { type AiMessage, AiRole } from '../types'

/** A question and its answer, shown until the server's own messages replace them. */
export interface Exchange {
  /** Undefined until the session of a first question has been created. */
  sessionId?: string
  question: AiMessage
  answer: AiMessage
  /** Ids of all messages before the question. */
  earlier: ReadonlySet<string>
  state: 'running' | 'stopping' | 'over'
  /** The server has sent the whole answer. */
  isComplete?: boolean
  /** The answer, or the part of it that arrived, has text. */
  hasText?: boolean
  /** Why the answer is missing or incomplete. */
  failure?: string
}

/** Finds the question of an exchange among the messages that the server returned. */
export const isQuestionOf =
  ({ question, earlier }: Exchange) =>
  ({ id, role, content }: AiMessage): boolean =>
    role === AiRole.QUESTION && !earlier.has(id) && content.trim() === question.content

/** Adds an earlier answer if the server has none for the question, for example because the user stopped it. */
export function insertMissingAnswer(messages: readonly AiMessage[], exchange: Exchange): readonly AiMessage[] {
  const { question, answer, earlier } = exchange
  const place = messages.findIndex(isQuestionOf(exchange))
  // The server doesn't have the question either.
  if (place < 0) return messages.toSpliced(earlier.size, 0, question, answer)
  return messages[place + 1]?.role === AiRole.ANSWER ? messages : messages.toSpliced(place + 1, 0, answer)
}
