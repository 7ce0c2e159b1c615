import { expect, it, vi } from 'vitest'
import { FetchRequest } from './FetchRequest'
import { MessageApi } from './MessageApi'

it.each([
  [[], []],
  [['2024-01-01', ''], ['2024-01-01']],
  [
    ['2024-01-01', '2024-01-31'],
    ['2024-01-01', '2024-01-31'],
  ],
])('searches the history of the days %j', (dateRange, asked) => {
  const get = vi.spyOn(FetchRequest, 'get').mockResolvedValue(undefined)
  const search = { chatId: '7', fromId: 'me', chatType: 'friend', current: 1, size: 100 } as const
  void MessageApi.page({ ...search, searchText: 'a&b #+ c', dateRange })
  const [address, isNeedToken] = get.mock.lastCall ?? []
  const { pathname, searchParams } = new URL(address ?? '', 'http://server')
  expect(pathname).toBe('/tiq/sdk/message/query/page')
  expect(Object.fromEntries(searchParams)).toMatchObject({ searchText: 'a&b #+ c', messageType: '', current: '1' })
  expect(searchParams.getAll('dateRange')).toEqual(asked)
  expect(isNeedToken).toBe(true)
})
