import { expect, it } from 'vitest'
import { SentParts } from './SentParts'

/** The text without the sent parts. */
const rest = (text: string, { spans }: SentParts): string =>
  spans.reduceRight((left, [from, to]) => left.slice(0, from) + left.slice(to), text)

it.each([
  ['more behind it', 'SENT and more', ' and more'],
  ['more before it', 'so SENT', 'so '],
  ['a word inside it', 'SE-x-NT', '-x-'],
  ['something else in its place', 'new', 'new'],
  ['a part of it', 'SE', ''],
])('leaves %s', (_, text, left) => {
  const sent = new SentParts([...'SENT'])
  expect(sent.follow([...text])).toBe(true)
  expect(rest(text, sent)).toBe(left)
  expect(sent.follow([...text])).toBe(false)
})

it('tracks the sent characters through random edits, also among equal ones', () => {
  const random = (below: number): number => {
    seed = (seed * 16_807) % 2_147_483_647
    return seed % below
  }
  let seed = 42
  for (let round = 0; round < 200; round += 1) {
    const letters = [...'abbaabab'].map((letter) => ({ letter, isSent: true }))
    const sent = new SentParts(letters.map(({ letter }) => letter))
    for (let edit = 0; edit < 20; edit += 1) {
      const at = random(letters.length + 1)
      const typed = [...'aba'.slice(random(3))].map((letter) => ({ letter, isSent: false }))
      if (edit % 2) letters.splice(at, random(4))
      else letters.splice(at, 0, ...typed)
      sent.follow(
        letters.map(({ letter }) => letter),
        edit % 2 ? at : at + typed.length,
      )
    }
    const isTracked = (place: number): boolean => sent.spans.some(([from, to]) => from <= place && place < to)
    expect(letters.map((_, place) => isTracked(place))).toEqual(letters.map(({ isSent }) => isSent))
  }
})
