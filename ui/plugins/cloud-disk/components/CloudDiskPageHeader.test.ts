import { mount } from '@vue/test-utils'
import { expect, test } from 'vitest'
import { i18n, updateI18nLocale } from '@/locales'
import CloudDiskBreadcrumb from './CloudDiskBreadcrumb.vue'
import CloudDiskPageHeader from './CloudDiskPageHeader.vue'

updateI18nLocale('en-US')
const path = (...ids: string[]) => ids.map((id) => ({ id, name: id.toUpperCase() }))
const open = (props: object) =>
  mount(CloudDiskPageHeader, {
    global: { plugins: [i18n] },
    props: { breadcrumbPath: [], i18nScope: 'teamDisk' as const, ...props },
  })

test('shortens a long path to its first and last two folders, which open on click', async () => {
  const trail = open({ breadcrumbPath: path('a', 'b', 'c', 'd') }).getComponent(CloudDiskBreadcrumb)
  expect(trail.findAll('li').map((step) => step.text())).toEqual(['Team Cloud Disk', 'A', '…', 'C', 'D'])
  for (const step of trail.findAll('button')) await step.trigger('click')
  expect(trail.emitted('navigate')).toEqual([[''], ['a', 0], ['c', 2], ['d', 3]])
})

test.each([
  [-3, 0, ''],
  [89.994, 89.99, ''],
  [89.996, 90, 'is-warning'],
  [99.996, 100, 'is-exception'],
  [120, 100, 'is-exception'],
])('a usage of %d % fills %d % of the bar', (usagePercentage, shown, state) => {
  const usageInfo = { usagePercentage, usedSpaceFormatted: '1 GB', totalSpaceFormatted: '2 GB' }
  const bar = open({ usageInfo }).get('[role=progressbar]')
  expect(bar.attributes('aria-valuenow')).toBe(String(shown))
  expect(bar.classes().filter((name) => /warning|exception/.test(name))).toEqual(state ? [state] : [])
})

test('offers to reload a usage that failed to load', async () => {
  const usageInfo = { usagePercentage: 1, usedSpaceFormatted: '1 GB', totalSpaceFormatted: '2 GB' }
  const header = open({ usageInfo, usageLoadError: true })
  expect(header.text()).toContain('Storage usage unavailable')
  await header.get('.capacity button').trigger('click')
  expect(header.emitted('retry-usage')).toHaveLength(1)
})
