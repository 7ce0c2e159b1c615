import { setTimeout as pause } from 'node:timers/promises'
import { type AiConfig, type AiMessage, type AiProvider, AiRole, type AiSession } from '../../../ui/plugins/ai/types'
import { json, on, Stream } from '../router'
import { type Script, scriptFor } from '../seed/answers'
import { dateText, newId, type Person } from '../state/organisation'
import { Refusal } from '../texts'

const BASE = '/tiq/plugin/ai'

const providers: AiProvider[] = [
  { provider: 'Practice', baseUrl: 'https://models.example.org/v1', defaultModelName: 'parrot-1' },
  { provider: 'Greenfield', baseUrl: 'https://ai.greenfield.example/api', defaultModelName: 'meadow-large' },
]

interface Talk {
  session: AiSession
  messages: AiMessage[]
}

/** The assistant's data of one user. */
interface Desk {
  configs: AiConfig[]
  talks: Talk[]
}

const configOf = ({ provider, baseUrl, defaultModelName }: AiProvider, isActive: AiConfig['isActive']): AiConfig => ({
  id: newId(),
  name: `${provider} AI`,
  provider,
  baseUrl,
  model: defaultModelName,
  isActive,
  createTime: dateText(),
  updateTime: dateText(),
})

const titles = ['Plan for the workshop', '周报怎么写', 'What is a REST API?', 'New chat']

function talkOf(title: string, place: number): Talk {
  const time = dateText(Date.now() - 3_600_000 * 8 ** place)
  const session = { id: newId(), title, createTime: time, updateTime: time }
  const talk: Talk = { session, messages: [] }
  if (place === 3) return talk
  write(talk, AiRole.QUESTION, title, time)
  write(talk, AiRole.ANSWER, scriptFor(place ? title : 'table').text, time)
  return talk
}

function write({ session, messages }: Talk, role: AiMessage['role'], content: string, createTime = dateText()) {
  session.updateTime = createTime
  messages.push({ id: newId(), sessionId: session.id, role, content, createTime })
}

export const ai = () => {
  const desks = new Map<string, Desk>()
  /** 李雷 has models and sessions, Emma has models only, the others have neither. */
  const deskOf = ({ user }: Person) => {
    const isEquipped = ['lilei', 'emma'].includes(user.loginName)
    const desk = desks.get(user.id) ?? {
      configs: isEquipped ? providers.map((provider, place) => configOf(provider, place ? '0' : '1')) : [],
      talks: user.loginName === 'lilei' ? titles.map(talkOf) : [],
    }
    desks.set(user.id, desk)
    return desk
  }
  const findTalk = (me: Person, id: string) => {
    const talk = deskOf(me).talks.find(({ session }) => session.id === id)
    if (!talk) throw new Refusal('NOT_FOUND')
    return talk
  }

  /** At most one configuration is active. The API key is not stored. */
  const keep = ({ configs }: Desk, { apiKey: _, ...config }: AiConfig) => {
    if (config.isActive === '1') for (const other of configs) other.isActive = '0'
    const place = configs.findIndex(({ id }) => id === config.id)
    const kept = { id: newId(), createTime: dateText(), ...configs[place], ...config, updateTime: dateText() }
    configs.splice(place < 0 ? configs.length : place, 1, kept)
  }

  return [
    on(`GET ${BASE}/config/list`, ({ me }) => deskOf(me).configs),
    on(`GET ${BASE}/config/active`, ({ me }) => deskOf(me).configs.filter(({ isActive }) => isActive === '1')),
    on(`GET ${BASE}/config/providers`, () => providers),
    on(`POST ${BASE}/config`, ({ me, body }) => keep(deskOf(me), body as AiConfig)),
    on(`PUT ${BASE}/config`, ({ me, body }) => keep(deskOf(me), body as AiConfig)),
    on(`DELETE ${BASE}/config/:id`, ({ me, params }) => {
      const desk = deskOf(me)
      desk.configs = desk.configs.filter(({ id }) => id !== params.id)
    }),

    on(`GET ${BASE}/session/list`, ({ me }) => deskOf(me).talks.map(({ session }) => session)),
    on(`POST ${BASE}/session`, ({ me, body }) => {
      const session = { id: newId(), title: (body as AiSession).title, createTime: dateText(), updateTime: dateText() }
      deskOf(me).talks.push({ session, messages: [] })
      return session.id
    }),
    on(`PUT ${BASE}/session`, ({ me, body }) => {
      const { id, title } = body as AiSession
      Object.assign(findTalk(me, id).session, { title, updateTime: dateText() })
    }),
    on(`DELETE ${BASE}/session/:id`, ({ me, params }) => {
      const desk = deskOf(me)
      desk.talks = desk.talks.filter(({ session }) => session.id !== params.id)
    }),
    on(`GET ${BASE}/message/list/:id`, ({ me, params }) => findTalk(me, params.id).messages),

    on(`POST ${BASE}/chat/stream`, ({ me, body }) => {
      const { sessionId, content, configId } = body as { sessionId: string; content: string; configId: string }
      const config = deskOf(me).configs.find(({ id }) => id === configId)
      if (!config?.model)
        return json({ code: 500, data: { aiErrorCode: config ? 'CONFIG_INVALID' : 'CONFIG_NOT_FOUND' } })
      return new Stream('text/event-stream; charset=utf-8', speak(findTalk(me, sessionId), content))
    }),
  ]
}

const event = (name: string, data: string) => `event:${name}\ndata:${data}\n\n`

/** Stores the question and the part of the answer that was sent before the client disconnected. */
async function* speak(talk: Talk, question: string) {
  const { end, ...script } = scriptFor(question)
  let said = ''
  write(talk, AiRole.QUESTION, question)
  try {
    for await (const piece of piecesOf(script)) {
      said += piece
      // A data line can't contain line breaks. The complete answer at the end has them.
      const text = event('content', piece.replaceAll('\n', ''))
      if (script.halves) yield* halvesOf(text)
      else yield text
    }
    // A disconnect is only noticed at the next write.
    for (; end === 'silence'; await pause(100)) yield ':\n\n'
    if (end === 'break') {
      talk.messages.pop()
      said = ''
      throw new Error('The line breaks.')
    }
    yield end === 'error' ? event('error', 'The model is overloaded') : event('done', JSON.stringify({ content: said }))
  } finally {
    if (said && end !== 'error') write(talk, AiRole.ANSWER, said)
  }
}

async function* piecesOf({ text, piece, every = 20 }: Script) {
  const pieces = piece ? (text.match(new RegExp(`.{1,${piece}}`, 'gsu')) ?? []) : text.split(/(?<=\s)/)
  for (const next of pieces) {
    await pause(every)
    yield next
  }
}

async function* halvesOf(text: string) {
  const bytes = Buffer.from(text)
  const middle = bytes.indexOf('data:') + 6
  yield bytes.subarray(0, middle)
  await pause(20)
  yield bytes.subarray(middle)
}
