import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import {
  deepNormalizeSnowflakeIds,
  hashToWorkerId,
  messageIdEquals,
  normalizeForwardExtend,
  normalizeSnowflakeId,
  Snowflake,
  TWEPOCH,
} from './snowflake'

const parts = (id: string) => {
  const bits = BigInt(id)
  return {
    time: Number(bits >> 22n) + TWEPOCH,
    datacenter: Number((bits >> 17n) & 31n),
    worker: Number((bits >> 12n) & 31n),
    sequence: Number(bits & 4095n),
  }
}

describe('ids of new messages', () => {
  const start = 1_700_000_000_000
  beforeEach(() => {
    vi.useFakeTimers({ now: start })
    vi.spyOn(Math, 'random').mockReturnValue(0.5)
  })
  afterEach(() => {
    vi.useRealTimers()
    vi.restoreAllMocks()
  })

  test('hold time, place and a sequence that begins somewhere in the lower half', () => {
    const ids = new Snowflake(7, 20)
    expect(parts(ids.nextId())).toEqual({ time: start, datacenter: 20, worker: 7, sequence: 1024 })
    vi.setSystemTime(start + 1)
    vi.mocked(Math.random).mockReturnValue(0.9999999)
    expect(parts(ids.nextId())).toMatchObject({ time: start + 1, sequence: 2047 })
  })

  test('rise strictly while the clock stands still or runs back, and never wait for it', () => {
    const ids = new Snowflake(0, 20)
    let last = BigInt(ids.nextId())
    vi.setSystemTime(start - 5000)
    for (let count = 0; count < 10_000; count += 1) {
      const id = BigInt(ids.nextId())
      if (id <= last) throw new Error(`${id} after ${last}`)
      last = id
    }
    expect(parts(String(last)).time).toBe(start + 3)
  })

  test.each([
    [-1, 0, 'workerId out of range: -1'],
    [32, 99, 'workerId out of range: 32'],
    [0, 32, 'datacenterId out of range: 32'],
  ])('worker %i in datacenter %i does not exist', (worker, datacenter, message) => {
    expect(() => new Snowflake(worker, datacenter)).toThrow(message)
  })

  test.each([
    ['', 0],
    ['abc', 2],
    ['abcdefghij', 27],
    ['polygenelubricants', 0],
  ])('installation "%s" is worker %i', (text, worker) => {
    expect(hashToWorkerId(text)).toBe(worker)
  })
})

describe('ids that arrive', () => {
  test.each([
    [' 123 ', '123'],
    ['   ', undefined],
    [123, '123'],
    [1.9, '1'],
    [2 ** 70, '1180591620717411303424'],
    [Number.POSITIVE_INFINITY, undefined],
    [null, undefined],
    [{}, undefined],
  ])('%j reads as %j', (value, id) => {
    vi.spyOn(console, 'warn').mockImplementation(() => {})
    expect(normalizeSnowflakeId(value)).toBe(id)
  })

  test('become text at any depth, and nothing else changes', () => {
    const sent = JSON.parse(
      '{"id":7,"chatId":5,"list":[{"messageId":8,"count":9,"id":null}],"extend":{"quoteMessage":{"id":1}},"__proto__":{"id":2}}',
    )
    expect(JSON.stringify(deepNormalizeSnowflakeIds(sent))).toBe(
      '{"id":"7","chatId":5,"list":[{"messageId":"8","count":9,"id":null}],"extend":{"quoteMessage":{"id":"1"}},"__proto__":{"id":"2"}}',
    )
  })

  test.each(['extend', 'id'])('break nothing when they are nested by the thousand in "%s"', (field) => {
    const sent = JSON.parse(`${`{"${field}":`.repeat(20_000)}1${'}'.repeat(20_000)}`)
    expect(() => JSON.stringify(deepNormalizeSnowflakeIds([sent]))).not.toThrow()
  })

  test.each([
    [7, ' 7 ', true],
    ['7', '8', false],
    [undefined, undefined, true],
    [undefined, '', false],
  ])('%j and %j name the same message: %s', (a, b, same) => {
    expect(messageIdEquals(a, b)).toBe(same)
  })
})

test.each([
  ['image', { url: 'u', uploaded: false }, { url: 'u', uploaded: true }],
  ['image', { uploaded: false }, { uploaded: false }],
  ['voice', { url: 'u', uploaded: false }, { url: 'u', uploaded: false }],
  ['location', '{"name":"Here"}', { name: 'Here' }],
  ['text', undefined, undefined],
])('a forwarded %s with %j carries %j', (type, extend, forwarded) => {
  expect(normalizeForwardExtend(type, extend)).toEqual(forwarded)
})

test('data from the server keeps at most 100 accents on a letter: thousands freeze browsers', () => {
  const card = (accents: number) => ({ extend: { name: `a${'\u0301'.repeat(accents)}b` } })
  expect(deepNormalizeSnowflakeIds(card(1000))).toEqual(card(100))
})
