import { mount } from '@vue/test-utils'
import { expect, it } from 'vitest'
import { nextTick } from 'vue'
import { i18n } from '@/locales'
import { store } from '@/locales/localeStore'
import { useWsStore } from '@/store/wsStore'
import AppEmptyState from './AppEmptyState.vue'

it('retries a failed load when the connection is back', async () => {
  const mountWith = (failure: string) =>
    mount(AppEmptyState, { props: { failure }, global: { plugins: [store, i18n] } })
  const [failed, empty] = [mountWith('Unable to reach the server'), mountWith('')]
  const connection = useWsStore()
  for (const state of [true, false, true]) {
    connection.connected = state
    await nextTick()
  }
  expect([failed, empty].map((view) => view.emitted('retry')?.length)).toEqual([2, undefined])
})
