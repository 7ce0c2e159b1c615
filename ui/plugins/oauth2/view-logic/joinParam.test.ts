import { expect, test } from 'vitest'
import { joinParam } from './joinParam'

test.each([
  ['', 'b=1', '?b=1'],
  ['https://a.org/', '', 'https://a.org/'],
  ['https://a.org/', 'b=1', 'https://a.org/?b=1'],
  ['https://a.org/?', 'b=1', 'https://a.org/?b=1'],
  ['https://a.org/?a', 'b=1', 'https://a.org/?a&b=1'],
  ['https://a.org/?a&', 'b=1', 'https://a.org/?a&b=1'],
  ['https://a.org/?a', '&b=1', 'https://a.org/?a&b=1'],
])('%s with %j is %s', (address, params, joined) => {
  expect(joinParam(address, params)).toBe(joined)
})
