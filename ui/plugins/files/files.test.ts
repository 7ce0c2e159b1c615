import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import { createApp } from 'vue'
import { FetchRequest } from '@/api/FetchRequest'
import { FriendApi } from '@/api/FriendApi'
import { GroupApi } from '@/api/GroupApi'
import { updateI18nLocale } from '@/locales'
import { useUserStore } from '@/store/userStore'
import { type IWindowControl, windowControlKey } from '@/view-logic/platform/windowControl'
import type { FileStore } from './types'
import { getFileIconClass, getFileTypeIcon } from './utils/fileTypes'
import { useChatFiles } from './view-logic/useChatFiles'

const file = (more: Partial<FileStore>): FileStore => ({
  id: '1',
  fromId: 'ann',
  url: 'http://x/1',
  originalFilename: 'plan.pdf',
  fileSize: 1,
  createTime: 1,
  ...more,
})

/** The requests: page, page size and filter. */
let requests: string[] = []

beforeEach(() => {
  vi.restoreAllMocks()
  vi.spyOn(console, 'error').mockReturnValue()
  updateI18nLocale('en-US')
  setActivePinia(createPinia())
  requests = []
  vi.spyOn(FetchRequest, 'get').mockImplementation(async (address) => {
    requests.push(address.replace(/^\/tiq\/plugin\/files\?pageNum=(\d+)&pageSize=(\d+)&?/, '$1 of $2: '))
    return { content: [file({})], totalElements: 900 }
  })
  vi.spyOn(FriendApi, 'friends').mockRejectedValue(new Error('no line'))
  vi.spyOn(GroupApi, 'list').mockResolvedValue([{ id: 'team', name: 'Team' }])
  useUserStore().setUser({ id: 'me', name: 'Me' })
  useUserStore().storeUser('ann', { name: 'Ann', remark: 'The boss' })
  useUserStore().storeUser('gone', {})
})

function open() {
  const app = createApp({})
  app.provide(windowControlKey, {} as IWindowControl)
  return app.runWithContext(useChatFiles)
}

test('filters files by sender, group or type, and by the last submitted keyword', async () => {
  const files = open()
  files.handleMenuSelect('friend')
  files.selectItem('ann')
  files.keyword.value = ' a+b & c'
  files.handleCurrentChange(2)
  files.handleSizeChange(200)
  files.handleSearch()
  files.handleMenuSelect('friend')
  files.keyword.value = ''
  files.handleMenuSelect('type')
  files.selectItem('zip')
  files.handleMenuSelect('type')
  files.handleMenuSelect('group')
  files.selectItem('team')
  expect(requests).toEqual([
    '1 of 100: ',
    '1 of 100: ',
    '1 of 100: fromId=ann',
    '2 of 100: fromId=ann',
    '1 of 200: fromId=ann',
    '1 of 200: searchText=%20a%2Bb%20%26%20c&fromId=ann',
    '1 of 200: searchText=%20a%2Bb%20%26%20c',
    '1 of 200: ',
    '1 of 200: ext=zip&ext=rar&ext=7z&ext=tar&ext=gz',
    '1 of 200: ext=zip&ext=rar&ext=7z&ext=tar&ext=gz',
    '1 of 200: ',
    '1 of 200: groupId=team',
  ])
})

test('loads files and groups when friends fail to load, and reloads the friends on request', async () => {
  const files = open()
  files.handleMenuSelect('friend')
  await vi.waitFor(() => expect(files.choicesFailure.value).toBe('Failed to load friends'))
  expect([files.fileList.value.length, files.groupList.value.length]).toEqual([1, 1])
  vi.mocked(FriendApi.friends).mockResolvedValue([{ id: 'ann', name: 'Ann' }])
  await files.loadDataForMenu()
  expect(files.friendList.value.map(({ id }) => id)).toEqual(['me', 'ann'])
  expect(files.choicesFailure.value).toBeUndefined()
})

test.each([
  [{ groupId: 'team' }, 'Ann · Team'],
  [{ groupId: 'left', fromId: 'gone' }, 'Unknown user · Unknown group'],
  [{}, 'Ann · Direct chat'],
  [{ fromId: 'gone' }, 'Unknown source'],
])('the sender of a file from %j is "%s"', async (from, text) => {
  const { getFileSender } = open()
  await vi.waitFor(() => expect(getFileSender(file(from))).toBe(text))
})

test.each([
  ['PDF', 'pdf', 'PDF'],
  ['jpeg', 'image', 'IMG'],
  ['exe', 'unknown', '?'],
  [undefined, 'unknown', '?'],
])('a file with the extension %s has the icon of type %s', (extension, iconClass, text) => {
  expect([getFileIconClass(extension), getFileTypeIcon(extension)]).toEqual([iconClass, text])
})
