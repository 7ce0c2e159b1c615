/*
 * Keeps the chats a user has silenced, as a set of chat ids on the caller.
 */
import type { Immunity } from '../../../ui/types'
import { on } from '../router'

export const immunity = () => [
  on('GET /tiq/server/immunity/:userId', ({ me }) =>
    [...me.quietChats].map((chatId): Immunity => ({ userId: me.user.id, chatId })),
  ),
  on('POST /tiq/server/immunity', ({ me, body }) => void me.quietChats.add((body as Immunity).chatId)),
  on('DELETE /tiq/server/immunity/:pair', ({ me, params }) => {
    // Takes the chat id from behind the hyphen: u1-c7 gives c7.
    me.quietChats.delete(params.pair.split('-')[1] ?? '')
  }),
]
