import { on } from '../router'
import { Refusal } from '../texts'

interface Entry {
  username: string
  content: string
}

/** Sign-up lists. The client that adds an entry receives the whole list and sends it to the chat. */
export const solitaire = () => {
  const lists = new Map<string, Entry[]>()
  return [
    on('POST /tiq/plugin/solitaire/:id', ({ me, params, body }) => {
      const { content } = body as { content: string[] }
      if (!content.length) throw new Refusal('PARAM_INVALID')
      const added = content.map((text) => ({ username: me.user.name, content: text }))
      const list = [...(lists.get(params.id) ?? []), ...added]
      lists.set(params.id, list)
      return list
    }),
  ]
}
