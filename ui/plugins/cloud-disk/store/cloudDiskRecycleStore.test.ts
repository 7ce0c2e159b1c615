import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { TiqApiError } from '@/api/TiqApiError'
import { updateI18nLocale } from '@/locales'
import { store } from '@/locales/localeStore'
import { useUserStore } from '@/store/userStore'
import { CloudDiskApi } from '../api/CloudDiskApi'
import { type CloudDiskRecycleEntry, type CloudDiskRecyclePage, CloudDiskType } from '../types'
import { useCloudDiskRecycleStore } from './cloudDiskRecycleStore'
import { endSession } from './sessionEnd'

const { PERSONAL, TEAM } = CloudDiskType
const entry = (id: string, more: Partial<CloudDiskRecycleEntry> = {}): CloudDiskRecycleEntry => ({
  id,
  entryType: 'FILE',
  name: id,
  ...more,
})
/** The content of the bin, which the server returns in pages. */
let bin: CloudDiskRecycleEntry[] = []
const take = async (_: unknown, { fileIds = [], folderIds = [] }: { fileIds?: string[]; folderIds?: string[] }) => {
  const before = bin.length
  bin = bin.filter(({ id }) => ![...fileIds, ...folderIds].includes(id))
  return before - bin.length
}

const bins = useCloudDiskRecycleStore(store)
const shown = (type: CloudDiskType = PERSONAL) => bins.states[type].list.map(({ id }) => id)

beforeEach(() => {
  updateI18nLocale('en-US')
  bin = ['a', 'b', 'c', 'd', 'e'].map((id) => entry(id))
  vi.spyOn(console, 'error').mockReturnValue()
  vi.spyOn(CloudDiskApi, 'checkEntryExists').mockResolvedValue(false)
  vi.spyOn(CloudDiskApi, 'restoreRecycleEntries').mockImplementation(take)
  vi.spyOn(CloudDiskApi, 'deleteRecycleEntries').mockImplementation(take)
  vi.spyOn(CloudDiskApi, 'getRecycleItems').mockImplementation(async (_, { page = 1, size = 20 } = {}) => ({
    content: bin.slice((page - 1) * size, page * size),
    number: page - 1,
    size,
    totalElements: bin.length,
  }))
})
afterEach(() => {
  endSession()
  useUserStore(store).resetState()
  vi.restoreAllMocks()
})

test('shows the previous page after the last entry of a page is gone', async () => {
  await bins.load(PERSONAL, { page: 3, size: 2 })
  expect([shown(), bins.states.personal.page]).toEqual([['e'], 3])
  await bins.deleteSelectedPermanently(PERSONAL, bins.states.personal.list)
  expect([shown(), bins.states.personal.page, bins.states.personal.loading]).toEqual([['c', 'd'], 2, false])
})

test('uses the latest response only, and none after sign-out', async () => {
  const answers: ((page: CloudDiskRecyclePage) => void)[] = []
  vi.mocked(CloudDiskApi.getRecycleItems).mockImplementation(() => new Promise((answer) => answers.push(answer)))
  const loads = [bins.load(PERSONAL, { page: 1 }), bins.load(PERSONAL, { page: 2 })]
  answers[1]?.({ content: [entry('second')], number: 1, totalElements: 21 })
  answers[0]?.({ content: [entry('first')], number: 0, totalElements: 21 })
  await Promise.all(loads)
  expect([shown(), bins.states.personal.page]).toEqual([['second'], 2])

  const late = bins.load(PERSONAL)
  endSession()
  answers[2]?.({ content: [entry('of somebody else')], totalElements: 1 })
  await late
  expect([shown(), bins.states.personal.loading]).toEqual([[], false])
})

test.each([
  [new TiqApiError('You are not allowed to do this.', 403), true, 'You are not allowed to do this.'],
  [new TiqApiError('没有权限', 500), true, '没有权限'],
  [new Error('Request failed with status 403'), true, 'Request failed with status 403'],
  [new Error('Request timed out'), false, 'Request timed out'],
  [new TypeError('x is undefined'), false, 'Request failed'],
])('a failed load: %s', async (error, isRefusal, text) => {
  await bins.load(PERSONAL)
  vi.mocked(CloudDiskApi.getRecycleItems).mockRejectedValueOnce(error)
  await bins.load(PERSONAL)
  expect(bins.states.personal).toMatchObject({ noPermission: isRefusal, lastError: text, loading: false })
  expect(shown()).toHaveLength(isRefusal ? 0 : 5)
})

test.each([
  ['taken at the top of the disk', [entry('a')], '/a'],
  ['taken in the folder of a file', [entry('a', { folderId: '7' })], '7/a'],
  ['taken beside a folder', [entry('a', { entryType: 'FOLDER', parentId: '8', folderId: '7' })], '8/a'],
  ['that of another entry of the same folder', [entry('a'), entry('b', { name: 'a', entryType: 'FOLDER' })], undefined],
])('restores nothing when a name is %s', async (_, entries, taken) => {
  vi.mocked(CloudDiskApi.checkEntryExists).mockImplementation(
    async (_type, name, folderId = '') => `${folderId}/${name}` === taken,
  )
  await expect(bins.restoreSelected(PERSONAL, entries)).rejects.toMatchObject({
    code: 'NAME_CONFLICT',
    message: expect.stringContaining('"a" already exists in the destination'),
  })
  expect(bin).toHaveLength(5)
})

test('runs one action at a time, and sends the department only for the team disk', async () => {
  useUserStore(store).setUser({ id: '1', name: '', deptId: '9' })
  const entries = [entry('a'), entry('b', { entryType: 'FOLDER' })]
  expect(
    await Promise.all([bins.restoreSelected(TEAM, entries), bins.deleteSelectedPermanently(TEAM, entries)]),
  ).toEqual([2, undefined])
  expect(CloudDiskApi.restoreRecycleEntries).toHaveBeenCalledExactlyOnceWith(TEAM, {
    fileIds: ['a'],
    folderIds: ['b'],
    deptId: '9',
  })
  await bins.deleteSelectedPermanently(PERSONAL, [entry('c')])
  expect(CloudDiskApi.deleteRecycleEntries).toHaveBeenCalledExactlyOnceWith(PERSONAL, { fileIds: ['c'] })
})
