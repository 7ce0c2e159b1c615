import type { Practice } from '../practice'
import { on } from '../router'
import { Refusal } from '../texts'

/** Sign-up lists. The client that adds an entry receives the whole list and sends it to the chat. */
export const solitaire = ({ signUpLists }: Practice) => [
  on('POST /tiq/plugin/solitaire/:id', ({ me, params, body }) => {
    const { content } = body as { content: string[] }
    if (!content.length) throw new Refusal('PARAM_INVALID')
    const added = content.map((text) => ({ username: me.user.name, content: text }))
    const list = [...(signUpLists.get(params.id) ?? []), ...added]
    signUpLists.set(params.id, list)
    return list
  }),
]
