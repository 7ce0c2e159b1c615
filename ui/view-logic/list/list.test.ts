import { flushPromises } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { nextTick, ref, shallowRef } from 'vue'
import { cn } from './cn'
import { passwordRules } from './formRules'
import { keepFocusInList } from './keepFocusInList'
import { keywordFilter } from './keywordFilter'
import { useKeywordSearch } from './useKeywordSearch'
import { type PageResult, usePaginatedList } from './usePaginatedList'

const people = ['张三丰', 'Hello Kitty', '吕布', ''].map((name) => ({ name }))

test.each([
  ['  ', people.map(({ name }) => name)],
  ['zsf', ['张三丰']],
  ['zhangsan', ['张三丰']],
  ['三', ['张三丰']],
  ['l', ['Hello Kitty', '吕布']],
  ['lvbu', ['吕布']],
  ['ELLO', ['Hello Kitty']],
  ['hlo', []],
  ['zf', []],
])('the keyword %j finds %j', (keyword, found) => {
  expect(keywordFilter(people, keyword).map(({ name }) => name)).toEqual(found)
})

test.each([
  [{ passwordRegex: '^\\d+$', passwordRegexDesc: ' Digits ' }, ['Digits']],
  [{ passwordRegex: '^\\d+$' }, []],
  [{ passwordRegex: '(', passwordRegexDesc: 'Nobody knows' }, []],
  [{ passwordRegexDesc: 'Anything goes' }, []],
])('the password rule %j rejects "secret" with %j', (config, texts) => {
  vi.spyOn(console, 'warn').mockReturnValue()
  const said: unknown[] = []
  for (const { validator } of passwordRules(config))
    void validator?.({}, 'secret', (error) => error && said.push((error as Error).message), {}, {})
  expect(said).toEqual(texts)
})

test('joins class names from strings, arrays and conditions', () => {
  expect(cn('a', 0, ['b', ['c', false]], { d: true, e: false }, undefined)).toBe('a b c d')
})

const page = (...content: string[]): PageResult<string> => ({ content, totalElements: 45 })

test('the rows always belong to the page that the pager shows', async () => {
  const requests: { resolve: (result: PageResult<string>) => void; reject: (error: string) => void }[] = []
  const fetchPage = () => new Promise<PageResult<string>>((resolve, reject) => requests.push({ resolve, reject }))
  const onLoaded = vi.fn()
  const onError = vi.fn()
  const paged = usePaginatedList(fetchPage, { onLoaded, onError })
  paged.handleCurrentChange(3)
  paged.handleCurrentChange(4)
  paged.handleCurrentChange(5)
  paged.handleSizeChange(50)
  expect([paged.currentPage.value, paged.pageSize.value]).toEqual([1, 50])
  requests[0]?.resolve(page('third page'))
  await nextTick()
  expect([paged.isLoading.value, paged.hasAnswer.value]).toEqual([true, false])
  requests[3]?.resolve(page('first page'))
  requests[1]?.resolve(page('fourth page'))
  requests[2]?.reject('no fifth page')
  await flushPromises()
  expect([paged.list.value, paged.hasFailed.value]).toEqual([['first page'], false])
  expect(onLoaded).toHaveBeenCalledOnce()
  expect(onError).not.toHaveBeenCalled()
})

test('a failed load clears the rows and reports the error; an empty answer is no failure', async () => {
  const onError = vi.fn()
  const fetchPage = vi.fn().mockResolvedValueOnce(page('a')).mockRejectedValueOnce('down').mockResolvedValueOnce({})
  const paged = usePaginatedList<string>(fetchPage, { onError })
  const { isLoading, hasAnswer, hasFailed } = paged
  const state = () =>
    Object.entries({ isLoading, hasAnswer, hasFailed }).flatMap(([name, is]) => (is.value ? name : []))
  expect(state()).toEqual([])
  await paged.reload()
  paged.selectedRows.value = ['a']
  expect(state()).toEqual(['hasAnswer'])
  await paged.reload()
  expect([paged.list.value, paged.total.value, paged.selectedRows.value]).toEqual([[], 0, []])
  expect(state()).toEqual(['hasFailed'])
  const lastLoad = paged.reload()
  expect(state()).toEqual(['isLoading', 'hasFailed'])
  await lastLoad
  expect(state()).toEqual(['hasAnswer'])
  expect(onError.mock.calls).toEqual([['down']])
})

test('a page without rows is replaced by the one before it', async () => {
  const rows = Array.from({ length: 21 }, (_, index) => `${index + 1}`)
  const fetchPage = vi.fn(async (number: number, size: number) => ({
    content: rows.slice((number - 1) * size, number * size),
    totalElements: rows.length,
  }))
  const { list, currentPage, handleCurrentChange, reload } = usePaginatedList(fetchPage)
  handleCurrentChange(3)
  await vi.waitFor(() => expect(list.value).toEqual(['21']))
  rows.pop()
  await reload()
  expect([currentPage.value, list.value.at(-1)]).toEqual([2, '20'])
  rows.length = 0
  await reload()
  expect([currentPage.value, list.value, fetchPage.mock.calls.length]).toEqual([1, [], 5])
})

test('a long list is searched in slices, for the latest keyword only', async () => {
  const now = vi.spyOn(performance, 'now')
  let time = 0
  now.mockImplementation(() => (time += 10))
  const keyword = ref('')
  const searched: string[] = []
  const items = shallowRef(people)
  const found = useKeywordSearch({
    items,
    keyword,
    keysOf({ name }) {
      searched.push(`${keyword.value} ${name}`)
      return [name]
    },
  })
  expect(found.value).toBe(people)
  keyword.value = 'zhang'
  await nextTick()
  keyword.value = ' lv '
  await vi.waitFor(() => expect(found.value).toEqual([{ name: '吕布' }]))
  expect(searched).not.toContain('zhang 吕布')
  now.mockRestore()
})

test.each([
  ['second', 1, 'third'],
  ['last', 2, 'second'],
])('the focus moves to a neighbour when the %s row is removed', async (_which, place, next) => {
  document.body.innerHTML = '<ul><li><button>first</button><li><button>second</button><li><button>third</button></ul>'
  const list = document.querySelector('ul')
  const row = list?.children[place]
  row?.querySelector('button')?.focus()
  await keepFocusInList(list, async () => row?.remove())
  expect(document.activeElement?.textContent).toBe(next)
})
