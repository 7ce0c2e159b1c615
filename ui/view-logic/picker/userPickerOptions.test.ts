import { expect, test } from 'vitest'
import { resolveDefaultTab, resolveUserPickerTabs, TAB_ORDER, type UserPickerOptions } from './userPickerOptions'

type Options = Pick<UserPickerOptions, 'tabs' | 'preset' | 'type' | 'defaultTab'>

test.each<[options: Options, tabs: string, first: string]>([
  [{}, 'chat friend dept', 'chat'],
  [{ preset: 'meeting' }, 'friend group', 'friend'],
  [{ preset: 'meeting', type: 'group' }, 'friend group', 'group'],
  [{ preset: 'friendsOnly', type: 'dept' }, 'friend', 'friend'],
  [{ type: 'friend' }, 'chat friend dept', 'friend'],
  [{ type: 'dept' }, 'friend dept', 'dept'],
  [{ type: 'friend', defaultTab: 'dept' }, 'chat friend dept', 'dept'],
  [{ tabs: { dept: true }, preset: 'all', type: 'chat' }, 'dept', 'dept'],
  [{ tabs: {} }, '', 'friend'],
])('%j offers %j and begins with %s', (options, names, first) => {
  const tabs = resolveUserPickerTabs(options)
  expect(TAB_ORDER.filter((tab) => tabs[tab]).join(' ')).toBe(names)
  expect(resolveDefaultTab(tabs, options.defaultTab ?? options.type)).toBe(first)
})
