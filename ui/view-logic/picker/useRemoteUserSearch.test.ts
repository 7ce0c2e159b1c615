import { beforeEach, expect, test, vi } from 'vitest'
import { UserApi } from '@/api/UserApi'
import { messageError, messageWarning } from '@/constants/toasts'
import type { User } from '@/types'
import { useRemoteUserSearch } from './useRemoteUserSearch'

vi.mock('@/constants/toasts')
const people = (...names: string[]): User[] => names.map((name) => ({ id: name, name }))
const answers = new Map<string, (users: User[]) => void>()

beforeEach(() => {
  vi.clearAllMocks()
  vi.spyOn(console, 'error').mockReturnValue()
  vi.spyOn(UserApi, 'search').mockImplementation((text) => new Promise((resolve) => answers.set(text, resolve)))
})

const start = () =>
  useRemoteUserSearch(() => ({
    filterResults: (users) => users.filter(({ name }) => name !== 'Me'),
    keywordRequiredMessage: 'Whom?',
    searchFailedMessage: 'Failed',
  }))

test('shows the latest search only and selects its first person', async () => {
  const { keyword, results, chosen, isSearching, search, reset } = start()
  const ask = (text: string) => {
    keyword.value = text
    return search()
  }
  const searches = [ask(' an '), ask('bo')]
  answers.get('an')?.(people('Ann'))
  await searches[0]
  expect([results.value, isSearching.value]).toEqual([[], true])
  answers.get('bo')?.(people('Me', 'Bo', 'Bob'))
  await searches[1]
  expect([results.value, chosen.value?.name, isSearching.value]).toEqual([people('Bo', 'Bob'), 'Bo', false])

  const late = ask('cleo')
  reset()
  answers.get('cleo')?.(people('Cleo'))
  await late
  expect([keyword.value, results.value, chosen.value, isSearching.value]).toEqual(['', [], undefined, false])
})

test('a blank search sends no request, and a failed one clears the results', async () => {
  const { keyword, results, hasSearched, search } = start()
  keyword.value = '  '
  await search()
  expect([UserApi.search, messageWarning].map((call) => vi.mocked(call).mock.calls)).toEqual([[], [['Whom?']]])
  expect(hasSearched.value).toBe(false)

  keyword.value = 'ann'
  vi.mocked(UserApi.search).mockResolvedValueOnce(people('Ann')).mockRejectedValueOnce('down')
  await search()
  expect(results.value).toEqual(people('Ann'))
  await search()
  expect([results.value, vi.mocked(messageError).mock.calls]).toEqual([[], [['Failed']]])
})
