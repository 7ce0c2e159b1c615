import { expect, test, vi } from 'vitest'
import { UserApi } from '@/api/UserApi'
import { useUserStore } from '@/store/userStore'
import type { User } from '@/types'
import { fetchUsersByIds } from './fetchUsersByIds'
import { mapUserSelectItems } from './memberPickerItems'
import { createSelectItemFromUser } from './selectItems'

test('loads users by id in the given order and skips deleted ones', async () => {
  vi.spyOn(UserApi, 'getUser').mockImplementation(async (id) => {
    if (id === '2') throw new Error('gone')
    return { id, name: `User ${id}` }
  })
  expect((await fetchUsersByIds(['3', '2', '1'])).map(({ name }) => name)).toEqual(['User 3', 'User 1'])
})

test('names and search keys come from the cache, with the nicknames of the listed group', () => {
  const getUser = vi.spyOn(UserApi, 'getUser').mockReset()
  useUserStore().storeUser('1', { remark: 'Boss', groupNickName: 'Captain' })
  const people = [{ id: '1', name: 'Ann' }, { id: '2', loginName: 'bob01' } as User]
  const rows = (source: 'dept' | 'group') =>
    mapUserSelectItems(people.map((user) => createSelectItemFromUser(user, source))).map(({ name, searchKeys }) => [
      name,
      searchKeys,
    ])
  expect(rows('dept')).toEqual([
    ['Boss', ['Boss', 'Ann', 'Captain']],
    ['bob01', ['bob01']],
  ])
  expect(rows('group')[0]).toEqual(['Boss', ['Boss', 'Ann']])
  expect(getUser).not.toHaveBeenCalled()
})
