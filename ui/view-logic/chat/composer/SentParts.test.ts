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

it('tracks the sent characters through random edits', () => {
  const random = (below: number): number => {
    seed = (seed * 16_807) % 2_147_483_647
    return seed % below
  }
  let seed = 42
  for (let round = 0; round < 50; round += 1) {
    let text = 'THE WORDS THAT WERE SENT'
    const sent = new SentParts([...text])
    for (let edit = 0; edit < 20; edit += 1) {
      const at = random(text.length + 1)
      text = text.slice(0, at) + 'typed'.slice(random(6)) + text.slice(at + random(4))
      sent.follow([...text])
    }
    expect(rest(text, sent)).toBe(text.replace(/[A-Z ]/g, ''))
  }
})
