/*
 * Manages the sensitive words and lists messages with the words they contain. The list is built
 * anew for each query from the stored messages and the current words, so adding or deleting a word
 * also changes the result for older messages. Seeded hits follow after them. Each route demands
 * the same permission.
 */
import type { Message, SensitiveWordHit } from '../../../ui/types'
import { cutPage } from '../cutPage'
import type { Practice } from '../practice'
import { on } from '../router'
import { oldHits } from '../seed/sensitiveWords'
import { dateText, newId } from '../state/organisation'
import { Refusal } from '../texts'
import { demand } from './config'

export const sensitiveWords = ({ sensitiveWords: words, organisation: { people, teams, messages } }: Practice) => {
  // A chat id can belong to a team or a person, so the team is tried first. An unknown sender or
  // chat gives an empty name. Words are compared with their case, and flatMap drops those that the
  // content lacks.
  const hitBy = ({ chatId, chatType, fromId, content = '', timestamp }: Message): SensitiveWordHit => ({
    nickname: people.get(fromId)?.user.name ?? '',
    chatName: (teams.get(chatId)?.group ?? people.get(chatId)?.user)?.name ?? '',
    chatType,
    chatId,
    hitWords: words.flatMap(({ word }) => (content.includes(word) ? word : [])),
    originalContent: content,
    hitTime: timestamp,
  })

  return [
    on('GET /tiq/server/sys/sensitive-words', ({ me, query }) => {
      demand(me, 'tiq:plugin:system')
      const found = words.filter(({ word }) => word.includes(query.get('keyword') ?? ''))
      return { records: cutPage(found, query), total: found.length }
    }),
    on('POST /tiq/server/sys/sensitive-words', ({ me, query }) => {
      demand(me, 'tiq:plugin:system')
      const word = query.get('word')
      // Empty words and exact duplicates are refused.
      if (!word || words.some((known) => known.word === word)) throw new Refusal('PARAM_INVALID')
      words.unshift({ id: newId(), word })
    }),
    on('DELETE /tiq/server/sys/sensitive-words/:id', ({ me, params }) => {
      demand(me, 'tiq:plugin:system')
      const place = words.findIndex(({ id }) => id === params.id)
      // Without the check, -1 for an unknown id would make splice remove the last word.
      if (place >= 0) words.splice(place, 1)
    }),

    on('GET /tiq/server/sys/sensitive-words/hits', ({ me, query }) => {
      demand(me, 'tiq:plugin:system')
      const asked = (name: string) => query.get(name) ?? ''
      // A sender who isn't among the people gives undefined and drops out, even without a username
      // filter.
      const isFrom = (id: string) => people.get(id)?.user.loginName.includes(asked('username'))
      const hits = [...messages.values()].filter(({ fromId }) => isFrom(fromId)).map(hitBy)
      // Hits carry no login name, so the seeded ones are left out when a username is asked for.
      // The copy is reversed to put the message stored last first.
      const found = [...hits.toReversed(), ...(asked('username') ? [] : oldHits)].filter((hit) => {
        // Times are compared as text, and "9999" stands in for a missing end.
        const time = dateText(new Date(hit.hitTime ?? 0).getTime())
        return (
          hit.originalContent.includes(asked('word')) &&
          hit.nickname.includes(asked('nickname')) &&
          time >= asked('startTime') &&
          time <= (asked('endTime') || '9999')
        )
      })
      return { records: cutPage(found, query, 10), total: found.length }
    }),
  ]
}
