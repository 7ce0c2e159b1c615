/*
 * Keeps each user's collected messages and notes in me.collects, newest first. Entries are found
 * by id within the caller's own list, so nobody can reach those of another user through these
 * calls.
 */
import type { Collect } from '../../../ui/types'
import { cutPage } from '../cutPage'
import { on } from '../router'
import { dateText, newId, type Person } from '../state/organisation'
import { Refusal } from '../texts'

/**
 * A filter that is absent or empty lets everything pass. An entry with a sourceMessageId belongs
 * to the scope chat, one without to note.
 */
function matches({ messageType, content, sourceMessageId }: Collect, query: URLSearchParams) {
  const [type, scope] = [query.get('type'), query.get('scope')]
  return (
    (!type || type === messageType) &&
    (!scope || scope === (sourceMessageId ? 'chat' : 'note')) &&
    content.toLowerCase().includes(query.get('keyword')?.toLowerCase() ?? '')
  )
}

/**
 * Returns the index rather than the entry, because callers replace or splice at that place.
 */
function placeOf(me: Person, id: string | undefined) {
  const place = me.collects.findIndex((collect) => collect.id === id)
  if (place < 0) throw new Refusal('NOT_FOUND')
  return place
}

export const collects = () => [
  on('GET /tiq/server/collects', ({ me, query }) => {
    const found = me.collects.filter((collect) => matches(collect, query))
    return { records: cutPage(found, query), total: found.length }
  }),
  on('GET /tiq/server/collects/:id', ({ me, params }) => me.collects[placeOf(me, params.id)]),

  on('POST /tiq/server/collects', ({ me, body }) => {
    const collect = body as Collect
    const { sourceMessageId } = collect
    // A message can be collected once per user, while notes carry no source and may repeat.
    if (sourceMessageId && me.collects.some((kept) => kept.sourceMessageId === sourceMessageId))
      throw new Refusal('COLLECT_DUPLICATE')
    // The id and time come after the spread, so values sent by the client are overridden.
    me.collects.unshift({ ...collect, id: newId(), createTime: dateText() })
  }),
  on('PUT /tiq/server/collects', ({ me, body }) => {
    const collect = body as Collect
    const place = placeOf(me, collect.id)
    me.collects[place] = { ...collect, createTime: me.collects[place]?.createTime }
  }),
  on('DELETE /tiq/server/collects/:id', ({ me, params }) => {
    me.collects.splice(placeOf(me, params.id), 1)
  }),
]
