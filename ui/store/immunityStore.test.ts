import { createPinia, setActivePinia } from 'pinia'
import { expect, it, vi } from 'vitest'
import { ImmunityApi } from '@/api/ImmunityApi'
import { useImmunityStore } from './immunityStore'
import { useUserStore } from './userStore'

it('keeps the muted chats when a reload fails, and ignores a response for the previous user', async () => {
  setActivePinia(createPinia())
  const store = useImmunityStore()
  const list = vi.spyOn(ImmunityApi, 'list').mockResolvedValueOnce([{ userId: 'me', chatId: 'bob' }])
  await store.loadData()
  expect(list).not.toHaveBeenCalled()

  useUserStore().setUser({ id: 'me', name: 'Me' })
  await store.loadData()
  vi.spyOn(console, 'error').mockReturnValueOnce()
  list.mockRejectedValueOnce(new Error('down'))
  await store.loadData()
  expect(store.immunityList).toEqual(['bob'])

  list.mockResolvedValueOnce([{ userId: 'me', chatId: 'ann' }])
  const late = store.loadData()
  store.resetState()
  await late
  expect(store.immunityList).toEqual([])
})
