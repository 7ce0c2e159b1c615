import { mount } from '@vue/test-utils'
import { expect, test } from 'vitest'
import { i18n, updateI18nLocale } from '@/locales'
import SysTablePagination from './SysTablePagination.vue'

const pager = (props: { total: number; currentPage: number; pageSize: number; loading?: boolean }) =>
  mount(SysTablePagination, { props, global: { plugins: [i18n] } })

test.each([
  [{ total: 1, currentPage: 1, pageSize: 10 }, 'Items 1-1 of 1'],
  [{ total: 45, currentPage: 3, pageSize: 20 }, 'Items 41-45 of 45'],
])('%j shows the range %j', (props, text) => {
  updateI18nLocale('en-US')
  expect(pager(props).get('p').text()).toBe(text)
})

test('shows no pager for an empty list', () => {
  expect(pager({ total: 0, currentPage: 1, pageSize: 10 }).find('footer').exists()).toBe(false)
})

test('requests another page, except while one is loading', async () => {
  const props = { total: 45, currentPage: 1, pageSize: 20 }
  const [idle, loading] = [pager(props), pager({ ...props, loading: true })]
  for (const wrapper of [idle, loading]) await wrapper.get('.btn-next').trigger('click')
  expect(idle.emitted('current-change')).toEqual([[2]])
  expect(loading.emitted('current-change')).toBeUndefined()
})
