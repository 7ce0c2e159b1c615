import { expect, it } from 'vitest'
import type { Message } from '@/types'
import {
  buildCollectFromMessage,
  collectToMessage,
  hasCollectSourceChat,
  resolveCollectContent,
  resolveCollectSourceMessageId,
} from './collects'

const text: Message = {
  id: '7',
  chatId: 'team',
  fromId: 'ann',
  chatType: 'group',
  messageType: 'text',
  content: ' See you  ',
  timestamp: 5,
}

it.each([
  ['text', ' See you  ', {}, 'See you'],
  ['voice', '', { url: ' http://x/1 ', fileName: 'a.wav' }, 'http://x/1'],
  ['file', ' ', { url: 'http://x/1', fileName: 'plan.pdf' }, 'plan.pdf'],
  ['file', '', { url: 'http://x/1', fileName: ' ' }, 'http://x/1'],
  ['solitaire', '', { url: 5, title: 'Lunch' }, 'Lunch'],
  ['location', undefined, '{"name":"North gate"}', 'North gate'],
  ['image', '', 'no record', ''],
])('a favourite of a %s with the text %j and %j reads %j', (messageType, content, extend, shown) => {
  expect(resolveCollectContent({ ...text, messageType, content, extend: extend as Message['extend'] })).toBe(shown)
})

it('keeps the content of the message and its chat', () => {
  const message: Message = { ...text, messageType: 'location', extend: { latitude: 30.2 } }
  const kept = buildCollectFromMessage(message)
  expect(JSON.parse(JSON.stringify(kept))).toEqual({
    fromId: 'ann',
    content: 'See you',
    messageType: 'location',
    extend: '{"latitude":30.2,"sourceMessageId":"7","chatId":"team","chatType":"group"}',
    sendTime: 5,
    chatId: 'team',
    sourceMessageId: '7',
  })
  // Servers may leave out the fields, and answer with the record itself in place of its text.
  for (const extend of [kept.extend, JSON.parse(String(kept.extend))]) {
    const answer = { id: '1', content: 'See you', messageType: 'location', extend }
    expect([resolveCollectSourceMessageId(answer), hasCollectSourceChat(answer)]).toEqual(['7', true])
    expect(collectToMessage({ ...answer, sendTime: 5 })).toMatchObject({
      id: '',
      chatId: 'team',
      chatType: 'group',
      mine: false,
      timestamp: 5,
      extend: { latitude: 30.2 },
    })
  }
})

it.each([undefined, '', '{broken', '["7"]', '7'])('a favourite with the record %j has no source', (extend) => {
  const note = { content: 'Milk', messageType: 'text', extend }
  expect([resolveCollectSourceMessageId(note), hasCollectSourceChat(note)]).toEqual([undefined, false])
  expect(collectToMessage(note)).toMatchObject({ chatId: '', chatType: 'friend', fromId: '' })
})
