import { describe, expect, it, test } from 'vitest'
import { ChatType, MessageType } from '@/enum'
import type { Message } from '@/types'
import { buildChatMessageRows, estimateChatMessageRowHeight, keepKnownRows, TIME_DIVIDER_GAP_MS } from './messageRows'

const START = 1_000_000
const say = (id: string, timestamp: number, more: Partial<Message> = {}): Message => {
  return { id, chatId: '2', chatType: ChatType.FRIEND, fromId: '2', messageType: MessageType.TEXT, timestamp, ...more }
}
const keys = (...parameters: Parameters<typeof buildChatMessageRows>): string =>
  buildChatMessageRows(...parameters)
    .map(({ key }) => key)
    .join(' ')

test('shows a time above the first message and after each gap of more than five minutes', () => {
  const first = START + TIME_DIVIDER_GAP_MS
  expect(keys([say('1', START), say('2', first), say('3', first + TIME_DIVIDER_GAP_MS + 1)])).toBe(
    'divider-1 1 2 divider-3 3',
  )
  expect(keys([say('1', 0)])).toBe('1')
})

describe('the unread divider is placed', () => {
  const event = { messageType: MessageType.EVENT }
  const messages = [say('1', START), say('2', START + 1, event), say('3', START + 2), say('4', START + 3)]
  const cases: [string, Parameters<typeof buildChatMessageRows>[1], string][] = [
    ['at the first unread message, never at a notice', { unreadMessageIds: ['4', '2', '3'] }, '3'],
    [
      'behind what was read last when no unread message is loaded',
      { unreadMessageIds: ['9'], unreadAnchorTime: START + 2 },
      '4',
    ],
    ['nowhere when all was read', { unreadAnchorTime: START + 3 }, ''],
  ]
  it.each(cases)('%s', (_, options, before) => {
    const expected = `divider-1 1 2 3 4`.replace(before || 'none', `unread-divider-${before} ${before}`)
    expect(keys(messages, options)).toBe(expected)
  })
})

it('reuses the objects of unchanged rows', () => {
  const [first, second] = [say('1', START), say('2', START + 1)]
  const before = buildChatMessageRows([first, second])
  const edited = { ...second, content: 'changed' }
  const after = keepKnownRows(buildChatMessageRows([first, edited, say('3', START + 2)]), before)
  expect(after.map((row) => before.includes(row))).toEqual([true, true, false, false])
})

it('estimates the row height from the text without faces and tags', () => {
  const height = (content: string, more: Partial<Message> = {}): number => {
    const message = say('1', START, { content, ...more })
    return estimateChatMessageRowHeight({ type: 'message', key: '1', message, messageIndex: 0 })
  }
  expect(height(`face[微笑] <b>${'a'.repeat(42)}</b>`)).toBe(96)
  expect(height('a'.repeat(100))).toBe(140)
  expect(height('short', { extend: { quoteMessage: say('0', 0) } })).toBe(132)
  expect(height('', { messageType: 'constructor' })).toBe(96)
})
