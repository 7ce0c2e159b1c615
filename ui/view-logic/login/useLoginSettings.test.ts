import { createPinia, setActivePinia } from 'pinia'
import { expect, test } from 'vitest'
import { useSysConfigStore } from '@/store/sysConfigStore'
import { useLoginSettings } from './useLoginSettings'

test("a switch of servers clears the previous server's name and password rule", async () => {
  setActivePinia(createPinia())
  const store = useSysConfigStore()
  const { saveSettings } = useLoginSettings({ getLocaleLabel: String, onServerChange() {}, onSaved: async () => {} })
  const choose = (host: string) => saveSettings({ host, locale: 'en-US' })
  await choose('one.example.org')
  store.sysConfig = { appName: 'One', passwordRegex: '^\\d+$' }
  await choose('one.example.org')
  expect(store.sysConfig.appName).toBe('One')
  await choose('other.example.org')
  expect(store.sysConfig).toEqual({})
})
