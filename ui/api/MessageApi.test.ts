import { expect, it, vi } from 'vitest'
import { FetchRequest } from './FetchRequest'
import { MessageApi } from './MessageApi'

it.each([
  ['', '', []],
  ['2024-01-01', '', ['2024-01-01']],
  ['2024-01-01', '2024-01-31', ['2024-01-01', '2024-01-31']],
])('searches the history from "%s" to "%s"', (from, to, range) => {
  const get = vi.spyOn(FetchRequest, 'get').mockResolvedValue(undefined)
  void MessageApi.page('7', 'me', 'a&b #+ c', 'friend', '', 1, from, to, 100)
  const [address, isNeedToken] = get.mock.lastCall ?? []
  const { pathname, searchParams } = new URL(address ?? '', 'http://server')
  expect(pathname).toBe('/tiq/sdk/message/query/page')
  expect(Object.fromEntries(searchParams)).toMatchObject({ searchText: 'a&b #+ c', messageType: '', current: '1' })
  expect(searchParams.getAll('dateRange')).toEqual(range)
  expect(isNeedToken).toBe(true)
})
