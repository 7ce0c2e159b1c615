/*
 * Serves the AI plugin: each user's model configurations, their chat sessions, and answers
 * streamed as server-sent events. The routes work on the desk or talk that assistants keeps for
 * the user. A question takes its prepared script, which is cut into pieces, wrapped as events and,
 * if the script asks for it, split into halves of bytes. The talk is updated around the stream, so
 * what is stored depends on how the stream ends.
 */
import { setTimeout as pause } from 'node:timers/promises'
import { type AiConfig, AiRole, type AiSession } from '../../../ui/plugins/ai/types'
import type { Practice } from '../practice'
import { json, on, Stream } from '../router'
import { type Script, scriptFor } from '../seed/answers'
import { providers, type Talk, write } from '../state/assistants'
import { dateText, newId } from '../state/organisation'

const BASE = '/tiq/plugin/ai'

export const ai = ({ assistants }: Practice) => [
  on(`GET ${BASE}/config/list`, ({ me }) => assistants.deskOf(me).configs),
  on(`GET ${BASE}/config/active`, ({ me }) => assistants.deskOf(me).configs.filter(({ isActive }) => isActive === '1')),
  on(`GET ${BASE}/config/providers`, () => providers),
  on(`POST ${BASE}/config`, ({ me, body }) => assistants.saveConfig(me, body as AiConfig)),
  on(`PUT ${BASE}/config`, ({ me, body }) => assistants.saveConfig(me, body as AiConfig)),
  on(`DELETE ${BASE}/config/:id`, ({ me, params }) => {
    const desk = assistants.deskOf(me)
    // An unknown id leaves the list as it is and is no error.
    desk.configs = desk.configs.filter(({ id }) => id !== params.id)
  }),

  on(`GET ${BASE}/session/list`, ({ me }) => assistants.deskOf(me).talks.map(({ session }) => session)),
  on(`POST ${BASE}/session`, ({ me, body }) => {
    const session = { id: newId(), title: (body as AiSession).title, createTime: dateText(), updateTime: dateText() }
    assistants.deskOf(me).talks.push({ session, messages: [] })
    return session.id
  }),
  on(`PUT ${BASE}/session`, ({ me, body }) => {
    const { id, title } = body as AiSession
    Object.assign(assistants.findTalk(me, id).session, { title, updateTime: dateText() })
  }),
  on(`DELETE ${BASE}/session/:id`, ({ me, params }) => {
    const desk = assistants.deskOf(me)
    desk.talks = desk.talks.filter(({ session }) => session.id !== params.id)
  }),
  on(`GET ${BASE}/message/list/:id`, ({ me, params }) => assistants.findTalk(me, params.id).messages),

  on(`POST ${BASE}/chat/stream`, ({ me, body }) => {
    const { sessionId, content, configId } = body as { sessionId: string; content: string; configId: string }
    const config = assistants.deskOf(me).configs.find(({ id }) => id === configId)
    // A missing configuration and one without a model get different error codes, both as plain
    // JSON before any stream begins.
    if (!config?.model)
      return json({ code: 500, data: { aiErrorCode: config ? 'CONFIG_INVALID' : 'CONFIG_NOT_FOUND' } })
    // The talk is looked up now, but speak runs only when the stream is read, so the question is
    // stored then.
    return new Stream('text/event-stream; charset=utf-8', speak(assistants.findTalk(me, sessionId), content))
  }),
]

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
    // A break takes the question back and forgets the answer, so the talk looks as if nothing was
    // asked. An "error" ending keeps the question but stores no answer.
    if (end === 'break') {
      talk.messages.pop()
      said = ''
      throw new Error('The line breaks.')
    }
    yield end === 'error' ? event('error', 'The model is overloaded') : event('done', JSON.stringify({ content: said }))
  } finally {
    // Also runs when the reader stops early, for example during the endless silence, and then
    // stores what was said so far.
    if (said && end !== 'error') write(talk, AiRole.ANSWER, said)
  }
}

async function* piecesOf({ text, piece, every = 20 }: Script) {
  // The flags let the dot match line breaks and keep surrogate pairs whole: "abcde" with piece 2
  // gives "ab", "cd", "e". Without a size the text is cut after each whitespace character.
  const pieces = piece ? (text.match(new RegExp(`.{1,${piece}}`, 'gsu')) ?? []) : text.split(/(?<=\s)/)
  for (const next of pieces) {
    await pause(every)
    yield next
  }
}

/**
 * Cuts one byte into the data, so a Chinese character of three bytes arrives in two parts and the
 * client must decode across chunks.
 */
async function* halvesOf(text: string) {
  const bytes = Buffer.from(text)
  const middle = bytes.indexOf('data:') + 6
  yield bytes.subarray(0, middle)
  await pause(20)
  yield bytes.subarray(middle)
}
