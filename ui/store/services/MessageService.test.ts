import { describe, expect, it } from 'vitest'
import { updateI18nLocale } from '@/locales'
import type { Message } from '@/types'
import { MessageService } from './MessageService'

const message = (id: string, fields: Partial<Message> = {}): Message => ({
  id,
  chatId: 'c',
  fromId: 'u',
  chatType: 'friend',
  messageType: 'text',
  ...fields,
})
const file = (uploaded: boolean, localStatus?: Message['localStatus']): Partial<Message> => ({
  messageType: 'file',
  extend: { uploaded },
  ...(localStatus && { localStatus }),
})
const ids = (list: readonly Message[]): string => list.map(({ id }) => id).join(' ')

describe('a message that arrives again', () => {
  it.each<[string, Partial<Message>, Partial<Message>, Partial<Message>]>([
    ['settles a sent text', { localStatus: 'sending' }, {}, {}],
    ['settles one that had failed', { localStatus: 'failed' }, {}, {}],
    ['does not undo a finished upload', file(true), file(false), file(true)],
    ['completes a file', file(false, 'failed'), file(true), file(true)],
  ])('%s', (_, stored, arriving, result) => {
    const list = [message('1', { ...stored, timestamp: 5 }), message('2', { timestamp: 6 })]
    expect(MessageService.insertMessage(list, message(' 1', { ...arriving, timestamp: 9 }))).toBe(true)
    expect(list).toEqual([message(' 1', { ...result, timestamp: 5 }), message('2', { timestamp: 6 })])
  })
})

it('sorts messages by time, and those with the same time by arrival', () => {
  const list: Message[] = []
  for (const [id, timestamp] of [['a', 2], ['b', 1], ['c', 2], ['d'], ['', 3], ['', 3]] as const) {
    MessageService.insertMessage(list, message(id, { timestamp }))
  }
  expect(ids(list)).toBe('d b a c  ')
})

it("sorts an own message by the server's time once that is known, also if it was recalled before", () => {
  const recalled = message('recalled', { mine: true, messageType: 'event', timestamp: 9000 })
  const list = [message('older', { timestamp: 1 }), message('newer', { timestamp: 3 }), recalled]
  MessageService.insertMessage(list, message('recalled', { timestamp: 2 }))
  expect(ids(list)).toBe('older recalled newer')
  expect(list[1]).toMatchObject({ messageType: 'event', timestamp: 2 })
})

it('sorts a late message before newer ones, although an older one that has failed is the last', () => {
  const list = [message('newer', { timestamp: 5 }), message('failed', { timestamp: 1, localStatus: 'failed' })]
  MessageService.insertMessage(list, message('late', { timestamp: 3 }))
  expect(ids(list)).toBe('late newer failed')
})

it('drops the 50 oldest of 151 messages, but no unsent ones', () => {
  const list: Message[] = []
  for (let n = 0; n <= 150; n += 1) {
    const unsent = n === 7 && ({ mine: true, localStatus: 'failed' } as const)
    MessageService.insertMessage(list, message(`${n}`, { timestamp: n, ...unsent }))
    MessageService.dropOldest(list)
  }
  expect(list).toHaveLength(102)
  expect(ids(list.slice(0, 2))).toBe('7 50')
})

it.each(['[Image]', 'Message has been recalled', 'Good morning'])(
  'translates "%s" when the language changes, if it is a text of the client',
  (text) => {
    updateI18nLocale('zh-CN')
    const chinese = MessageService.inCurrentLanguage(text)
    expect(chinese).toBe({ '[Image]': '[图片]', 'Message has been recalled': '消息已被撤回' }[text] ?? text)
    updateI18nLocale('en-US')
    expect(MessageService.inCurrentLanguage(chinese)).toBe(text)
    updateI18nLocale('zh-CN')
  },
)

it.each([
  [{ result: true, video: true }, 'Video Call'],
  [{ result: true, video: false }, 'Voice Call'],
  [{ result: false, video: true }, 'Missed call'],
  [undefined, 'Missed call'],
])('a call with the result %o is listed as "%s"', (extend, words) => {
  updateI18nLocale('en-US')
  expect(MessageService.getLastMessageDisplay(message('1', { messageType: 'video-result', extend }))).toBe(words)
})
