/*
 * Drives the assistant page's logic without its view: a bare component runs the composable against
 * an in-memory server. The mocked API reads the session and message lists at each call, while the
 * answer stream waits until a test feeds it by hand. A test therefore opens a page, asks, feeds
 * events and lets pending promises settle before it compares the state. The exchange store
 * outlives a page, which some tests use by opening several pages in a row.
 */
import { mount } from '@vue/test-utils'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { clearToken } from '@/api/session'
import { TiqApiError } from '@/api/TiqApiError'
import { messageError } from '@/constants/toasts'
import { i18n, updateI18nLocale } from '@/locales'
import { store } from '@/locales/localeStore'
import { askToConfirm } from '@/view-logic/platform/askToConfirm'
import { AiApi } from '../api/AiApi'
import { streamAnswer } from '../api/streamAnswer'
import { endSession } from '../index'
import type { AiConfig, AiMessage, AiSession, AiStreamEvent } from '../types'
import { type AiChat, useAiChat } from './useAiChat'

// Vitest hoists these mocks above the imports, so the code under test receives them as well. They
// return undefined until they are given a behaviour, which beforeEach does for the confirmation
// and the stream.
vi.mock('@/constants/toasts')
vi.mock('@/view-logic/platform/askToConfirm')
vi.mock('../api/streamAnswer')

const OTHER: AiConfig = { id: 'other', name: 'Other', provider: 'P', baseUrl: 'u', model: 'n', isActive: '0' }
const CONFIG: AiConfig = { id: 'c', name: 'Mine', provider: 'P', baseUrl: 'u', model: 'm', isActive: '1' }

/** The data of the mock server. */
let sessions: AiSession[]
let messages: AiMessage[]
/**
 * Contents alternate between question and answer, starting with a question. The id contains the
 * length of the whole list, so the first message of "new" is "new2".
 */
const write = (sessionId: string, ...contents: string[]) =>
  contents.forEach((content, place) => {
    const role = place % 2 ? '1' : '0'
    messages.push({ id: `${sessionId}${messages.length}`, sessionId, role, content, createTime: '' })
  })

/** Sends the next event of the answer stream, or ends it. */
let say: (event: AiStreamEvent | Error | 'end') => void
beforeEach(() => {
  vi.spyOn(console, 'error').mockReturnValue()
  updateI18nLocale('en-US')
  // "new" is listed second but changed later, so it is the session that a page opens at the start.
  sessions = [
    { id: 'old', title: 'Old', updateTime: '2026-01-01' },
    { id: 'new', title: 'New', updateTime: '2026-01-02' },
  ]
  messages = []
  write('old', 'Old question', 'Old answer')
  write('new', 'New question', 'New answer')
  vi.spyOn(AiApi, 'listActiveConfigs').mockResolvedValue([CONFIG])
  vi.spyOn(AiApi, 'listConfigs').mockResolvedValue([CONFIG])
  // Functions instead of fixed results: a test can change the lists halfway, and the next load
  // sees the change.
  vi.spyOn(AiApi, 'listSessions').mockImplementation(async () => sessions)
  vi.spyOn(AiApi, 'listMessages').mockImplementation(async (id) => messages.filter(({ sessionId }) => sessionId === id))
  vi.spyOn(AiApi, 'createSession').mockImplementation(async (title) => {
    // The id tells how many sessions existed before: "made0" for an empty list, "made2" after the
    // two default ones.
    const id = `made${sessions.length}`
    sessions = [...sessions, { id, title, updateTime: '2026-01-03' }]
    return id
  })
  vi.spyOn(AiApi, 'updateSession').mockResolvedValue(undefined)
  vi.spyOn(AiApi, 'deleteSession').mockResolvedValue(undefined)
  vi.mocked(askToConfirm).mockResolvedValue(true)
  // Each round of the loop waits for one event and puts a new resolver into `say`. A second call
  // before the next round would resolve the same promise again and be lost, so tests wait between
  // two events.
  vi.mocked(streamAnswer).mockImplementation(async function* (_, signal) {
    for (;;) {
      const event = await new Promise<AiStreamEvent | Error | 'end'>((resolve, reject) => {
        say = resolve
        // An abort rejects the pending round with the signal's reason. For rounds that are already
        // settled the rejection has no effect.
        signal.addEventListener('abort', () => reject(signal.reason))
      })
      if (event instanceof Error) throw event
      if (event === 'end') return
      yield event
    }
  })
})
afterEach(() => {
  // Unmounting comes first, so the page's watchers don't react to the end of the exchange. Without
  // endSession, an unfinished exchange would reach the next test through the store.
  leave()
  endSession()
  vi.clearAllMocks()
})

let leave = (): void => {}
/**
 * A timer fires only after the queued promise callbacks, so a whole chain of mocked requests is
 * finished by then.
 */
const settled = () => new Promise((resolve) => setTimeout(resolve))
async function open(): Promise<AiChat> {
  let chat: AiChat | undefined
  const page = mount(
    {
      setup() {
        chat = useAiChat()
        return () => null
      },
    },
    { global: { plugins: [store, i18n] } },
  )
  leave = () => page.unmount()
  // The start loads the configuration, the sessions and the messages one after the other. Until it
  // ends, canSend is false.
  await settled()
  if (!chat) throw new Error('The page has no logic.')
  return chat
}
const shown = ({ shownMessages }: AiChat) => shownMessages.map(({ content }) => content)
async function ask(chat: AiChat, question: string): Promise<void> {
  chat.userInput = question
  // Not awaited: the answer advances only when the test calls `say`, so waiting here could block
  // the test forever.
  void chat.sendMessage()
  await settled()
}
const content = (data: string): AiStreamEvent => ({ type: 'content', data })

test('pressing Enter twice asks once in one new session, without waiting for its title to be saved', async () => {
  sessions = []
  // The title request never finishes. If sending waited for it, the stream would not start.
  vi.mocked(AiApi.updateSession).mockReturnValue(new Promise(() => {}))
  const chat = await open()
  chat.userInput = ' First '
  // No choice is pending, so this call clears the input and claims the exchange before it returns.
  // The next call finds canSend false and leaves "Second" in the input.
  void chat.sendMessage()
  chat.userInput = 'Second'
  void chat.sendMessage()
  await settled()
  expect(AiApi.createSession).toHaveBeenCalledExactlyOnceWith('New chat')
  expect(vi.mocked(streamAnswer).mock.calls).toEqual([
    [{ sessionId: 'made0', content: 'First', configId: 'c' }, expect.any(AbortSignal)],
  ])
  expect([shown(chat), chat.userInput, chat.activeSession?.title]).toEqual([['First', ''], 'Second', 'New chat'])
})

test.each([
  ['another key', { key: 'a' }, false],
  ['a new line', { key: 'Enter', shiftKey: true }, false],
  ['a held key', { key: 'Enter', repeat: true }, false],
  ['Enter', { key: 'Enter' }, true],
])('Enter sends the question, but not with %s', async (_, key, isSent) => {
  const chat = await open()
  chat.userInput = 'Hello'
  chat.handleKeydown(new KeyboardEvent('keydown', key))
  // Read without waiting, because the exchange has to exist in the same tick as the key press to
  // block a second one.
  expect(chat.isStreaming).toBe(isSent)
})

// `prepare` runs before the page opens and `end` after the question is sent. `after` lists the
// input, the error message and the shown messages.
test.each([
  {
    name: 'no session can be created',
    prepare(): void {
      sessions = []
      // The exchange never gets a session, so there is nothing to reload and the failure alone
      // makes the question count as lost.
      vi.mocked(AiApi.createSession).mockRejectedValueOnce(new TiqApiError('Full', 500))
    },
    after: ['Question', 'Full', []],
  },
  {
    name: 'the server refuses and has not kept it',
    end: () => say(new TiqApiError('', 500, { aiErrorCode: 'TIMEOUT_ERROR' })),
    after: ['Question', 'Request timed out. Please try again later.', ['New question', 'New answer']],
  },
  {
    name: 'the line breaks after the server has kept it',
    end(): void {
      // Written before the error, so the reload finds the question and the input stays empty. The
      // answer has no text and a failure, so it isn't kept and the list ends with the question.
      write('new', 'Question')
      say(new TypeError('network error'))
    },
    after: ['', 'Request failed', ['New question', 'New answer', 'Question']],
  },
  {
    name: 'the line breaks and stays broken',
    end(): void {
      // With the reload failing too, nobody knows whether the server has the question. The failure
      // then decides, and the question returns to the input.
      vi.mocked(AiApi.listMessages).mockRejectedValueOnce(new Error('Unreachable'))
      say(new TypeError('network error'))
    },
    after: ['Question', 'Request failed', ['New question', 'New answer']],
  },
  {
    name: 'the model gives up',
    async end(): Promise<void> {
      say({ type: 'error', data: 'Overloaded' })
      await settled()
      say('end')
    },
    after: ['Question', 'Overloaded', ['New question', 'New answer']],
  },
])('when $name, the reason shows and a lost question returns to the input', async ({ prepare, end, after }) => {
  prepare?.()
  const chat = await open()
  await ask(chat, 'Question')
  await end?.()
  await settled()
  expect([chat.userInput, chat.errorMessage, shown(chat)]).toEqual(after)
  // Also shows that the exchange is closed: while one exists, canSend is false even with text in
  // the input.
  expect(chat.canSend).toBe(chat.userInput !== '')
})

test('a lost question stays in the list if the user has begun the next one', async () => {
  const chat = await open()
  await ask(chat, 'Question')
  // Fills the input during the reload, before `conclude` looks at it. The lost question can't
  // return there without overwriting "Next", so it is kept in the list with its failure as the
  // answer.
  vi.mocked(AiApi.listMessages).mockImplementationOnce(async () => {
    chat.userInput = 'Next'
    return messages.slice(2)
  })
  say(new TiqApiError('Too much', 500))
  await settled()
  expect([chat.userInput, chat.canSend, shown(chat)]).toEqual([
    'Next',
    true,
    ['New question', 'New answer', 'Question', 'Request failed: Too much'],
  ])
})

test.each([
  ['a new chat', 'createSession', (chat: AiChat) => chat.handleNewSession(), { sessionId: 'made2', configId: 'c' }],
  [
    'another model',
    'updateConfig',
    (chat: AiChat) => chat.handleActivateConfig(OTHER),
    { sessionId: 'new', configId: 'other' },
  ],
] as const)('a question that is sent right after choosing %s waits for it, and stays if that fails', async (...all) => {
  const [, call, choose, target] = all
  // The server then reports the saved configuration as the active one, so a reload after the
  // choice finds the chosen model.
  vi.spyOn(AiApi, 'updateConfig').mockImplementation(async (config) => {
    vi.mocked(AiApi.listActiveConfigs).mockResolvedValue([config])
  })
  // Applies to the first choice only; the second one reaches the normal mock and succeeds.
  vi.mocked(AiApi[call]).mockRejectedValueOnce(new Error('Unreachable'))
  const chat = await open()
  // Not awaited, so the question is sent while the choice is still pending. The failed choice
  // resolves to false, and sendMessage returns before it touches the input.
  void choose(chat)
  await ask(chat, 'Question')
  expect([chat.userInput, chat.isStreaming]).toEqual(['Question', false])
  void choose(chat)
  await ask(chat, 'Question')
  expect(vi.mocked(streamAnswer).mock.calls.map(([question]) => question)).toEqual([{ content: 'Question', ...target }])
})

test('a question that is sent while its session is being deleted stays in the input', async () => {
  const chat = await open()
  // Deleting takes one more turn, which leaves time to send the question. Afterwards "old" is open
  // instead of "new", so the choice resolves to false and the question doesn't go to a session
  // that the user hadn't chosen for it.
  vi.mocked(AiApi.deleteSession).mockImplementationOnce(async () => {
    await settled()
    sessions = sessions.filter(({ id }) => id !== 'new')
  })
  const deleting = chat.handleDeleteSession('new')
  await ask(chat, 'Question')
  await deleting
  await settled()
  expect([chat.activeSessionId, chat.userInput, chat.isStreaming]).toEqual(['old', 'Question', false])
})

test('a question typed during the start goes to the last session, not to a new one', async () => {
  let respond = (): void => {}
  // Holds back the session list and with it the whole start. A question sent now would find no
  // open session and create one.
  vi.mocked(AiApi.listSessions).mockImplementationOnce(
    () =>
      new Promise((resolve) => {
        respond = () => resolve(sessions)
      }),
  )
  const chat = await open()
  await ask(chat, 'Early')
  expect(chat.userInput).toBe('Early')
  respond()
  await settled()
  await ask(chat, chat.userInput)
  expect(vi.mocked(streamAnswer).mock.calls.map(([{ sessionId }]) => sessionId)).toEqual(['new'])
})

test('an answer stays visible if reloading its session fails, also after the next question', async () => {
  const chat = await open()
  // Hits the reload after the answer. The messages can't be confirmed, but the answer has text, so
  // it moves to the unsaved ones and is still merged into the list when "Two" is asked.
  vi.mocked(AiApi.listMessages).mockRejectedValueOnce(new Error('Unreachable'))
  await ask(chat, 'One')
  say(content('Answer one'))
  await settled()
  say('end')
  await settled()
  await ask(chat, 'Two')
  expect(shown(chat)).toEqual(['New question', 'New answer', 'One', 'Answer one', 'Two', ''])
})

test.each([
  ['was stopped', (chat: AiChat) => chat.handleAbortStream(), ''],
  ['broke off', () => say(new TypeError('network error')), 'Request failed'],
])('an answer that %s stays in its place until the server has one', async (_, end, failure) => {
  const chat = await open()
  await ask(chat, 'One')
  // The server keeps the question but no answer. The reload therefore finds "One", and the partial
  // answer is inserted right behind it.
  write('new', 'One')
  say(content('Half an'))
  await settled()
  end(chat)
  await settled()
  const before = ['New question', 'New answer', 'One', 'Half an\n\n(Interrupted)']
  expect([shown(chat), chat.errorMessage, chat.userInput]).toEqual([before, failure, ''])

  await ask(chat, 'Two')
  write('new', 'Two', 'Two answered')
  say('end')
  await settled()
  expect(shown(chat)).toEqual([...before, 'Two', 'Two answered'])

  // Puts a server answer between "One" and "Two"; the copied message supplies the answer role.
  // Since an answer now follows the question, the local one with its label is no longer inserted.
  messages.splice(-2, 0, { ...messages[1], id: 'late', sessionId: 'new', content: 'Half an' } as AiMessage)
  await chat.retryLoadMessages()
  expect(shown(chat)).toEqual(['New question', 'New answer', 'One', 'Half an', 'Two', 'Two answered'])
})

test('a reopened page shows the running answer, and returns a lost question to the input', async () => {
  const first = await open()
  await first.selectSession('old')
  // The same text as an earlier question of this session. Only the ids in `earlier` tell the two
  // apart, otherwise the first one would pass for the new one.
  await ask(first, 'Old question')
  leave()
  // The server stores a question when it arrives.
  write('old', 'Old question')
  say(content('It grows'))
  // The running exchange decides which session opens: "old", although "new" was changed later.
  const second = await open()
  const all = ['Old question', 'Old answer', 'Old question', 'It grows']
  expect([second.activeSessionId, shown(second), second.isStreaming]).toEqual(['old', all, true])

  leave()
  // Takes the stored question away again, so that it counts as lost. No page is mounted when the
  // stream fails, so the exchange stays over but unconcluded until the third page's start has
  // loaded the session.
  messages.pop()
  say(new TiqApiError('Too much', 500))
  await settled()
  const third = await open()
  // The question appears twice on purpose: it returns to the input as lost, and it stays in the
  // list because its partial answer has text.
  expect([third.userInput, third.errorMessage, shown(third)]).toEqual([
    'Old question',
    'Too much',
    ['Old question', 'Old answer', 'Old question', 'It grows\n\n(Interrupted)'],
  ])
})

test('late messages of another session are ignored', async () => {
  const chat = await open()
  let answerLate = (_: AiMessage[]): void => {}
  // Only the request for "old" hangs. It is answered after "new" has loaded, and its two messages
  // must not replace those of the open session.
  vi.mocked(AiApi.listMessages).mockReturnValueOnce(
    new Promise((resolve) => {
      answerLate = resolve
    }),
  )
  void chat.selectSession('old')
  expect(shown(chat)).toEqual([])
  void chat.selectSession('new')
  await settled()
  answerLate(messages.slice(0, 2))
  await settled()
  expect(shown(chat)).toEqual(['New question', 'New answer'])
})

test('selecting another session asks before it stops the answer; returning to the same one does not', async () => {
  const chat = await open()
  await ask(chat, 'Question')
  say(content('Begun'))
  vi.mocked(askToConfirm).mockResolvedValueOnce(false)
  await chat.selectSession('old')
  expect([chat.activeSessionId, chat.isStreaming]).toEqual(['new', true])

  // Closing the session doesn't stop the stream. The exchange is hidden because its session isn't
  // the open one, and selecting "new" again needs no confirmation, so the count stays at 1.
  chat.clearActiveSession()
  expect(shown(chat)).toEqual([])
  await chat.selectSession('new')
  expect([shown(chat).at(-1), vi.mocked(askToConfirm).mock.calls.length]).toEqual(['Begun', 1])

  // Deleting the streaming session asks again, and the default mock agrees. The answer is stopped
  // and its end awaited before the session is deleted.
  await chat.handleDeleteSession('new')
  sessions = sessions.filter(({ id }) => id !== 'new')
  await settled()
  expect([chat.isStreaming, chat.activeSessionId, shown(chat)]).toEqual([false, 'old', ['Old question', 'Old answer']])
})

test('a question to a session deleted on another device creates a new one', async () => {
  const chat = await open()
  // The page still has "new" open, but the refreshed list lacks it. Sending then creates a
  // session, named "made1" after the one that is left.
  sessions = sessions.filter(({ id }) => id !== 'new')
  await chat.loadSessions()
  await ask(chat, 'Question')
  expect([chat.activeSessionId, shown(chat)]).toEqual(['made1', ['Question', '']])
})

test('sign-out aborts the answer and leaves nothing to the next user', async () => {
  const chat = await open()
  await ask(chat, 'Secret')
  endSession()
  clearToken()
  // The signal is the second argument of the stream call. After the abort, neither the question
  // nor an error may return to the input of the next page.
  const [, signal] = vi.mocked(streamAnswer).mock.lastCall ?? []
  expect(signal?.aborted).toBe(true)
  leave()
  const next = await open()
  expect([next.userInput, next.errorMessage, shown(next)]).toEqual(['', '', ['New question', 'New answer']])
})

test('refused actions show the reason, and a failed load is not shown as "no configuration"', async () => {
  const chat = await open()
  vi.mocked(AiApi.createSession).mockRejectedValueOnce(new TiqApiError('Full', 500))
  vi.mocked(AiApi.deleteSession).mockRejectedValueOnce(new TiqApiError('Locked', 500))
  await chat.handleNewSession()
  await chat.handleDeleteSession('new')
  expect(vi.mocked(messageError).mock.calls).toEqual([['Full'], ['Locked']])
  expect(chat.activeSessionId).toBe('new')
  vi.mocked(AiApi.listActiveConfigs).mockRejectedValueOnce(new Error('Unreachable'))
  await chat.loadActiveConfig()
  // `hasAiConfig` is false here just as it would be without any configuration. The other two flags
  // let the page tell a failed load from an empty result.
  expect([chat.hasAiConfig, chat.isActiveConfigKnown, chat.activeConfigLoadError]).toEqual([false, false, true])
})
