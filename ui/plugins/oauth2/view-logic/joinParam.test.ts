import { expect, test } from 'vitest'
import { joinParam } from './joinParam'

test.each([
  ['https://a.org/', '', 'https://a.org/'],
  ['https://a.org/', 'b=1', 'https://a.org/?b=1'],
  ['https://a.org/?', 'b=1', 'https://a.org/?b=1'],
  ['https://a.org/?a', 'b=1', 'https://a.org/?a&b=1'],
  ['https://a.org/?a&', 'b=1', 'https://a.org/?a&b=1'],
  ['https://a.org/?a', '&b=1', 'https://a.org/?a&b=1'],
])('%s with %j is %s', (address, params, joined) => {
  expect(joinParam(address, params)).toBe(joined)
})
