/*
 * Tests browsing a disk: folders, path, sorting, search, reloads and the way back. The composable
 * is mounted in a tiny app with a real store and router, and the API is replaced by responses that
 * name the request they belong to, so a stale row gives itself away. Fake timers decide when a
 * response arrives; nothing loads until a test moves the clock. After opening, a test calls the
 * composable's functions and compares the rows with the path shown above them.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createApp, watch } from 'vue'
import { createMemoryHistory, createRouter } from 'vue-router'
import { messageError, messageWarning } from '@/constants/toasts'
import { updateI18nLocale } from '@/locales'
import { store } from '@/locales/localeStore'
import { useUserStore } from '@/store/userStore'
import { useWsStore } from '@/store/wsStore'
import { CloudDiskApi } from '../api/CloudDiskApi'
import type { CloudDiskFileItem, CloudDiskFolderItem } from '../types'
import type { CloudDiskPageKind } from './pageConfig'
import { useCloudDiskBrowse } from './useCloudDiskBrowse'

vi.mock('@/constants/toasts')

/** Files and folders are named after their request, so a test sees which response is shown. */
const file = (fileName: string, folderId = '') =>
  ({ id: fileName, fileName, folderId, fileType: '' }) as CloudDiskFileItem
/**
 * An id spells out its own path: 'ab' lies in 'a', which lies at the top.
 */
const folder = (id: string) => ({ id, folderName: id }) as CloudDiskFolderItem
/**
 * The sort field must come before the direction in the object, as in 'top name asc', because the
 * values are joined in their order.
 */
const listing = (where: string, sorting: object) => `${where || 'top'} ${Object.values(sorting).join(' ')}`

/** How long the next responses take. */
let delay = (): number => 0
/**
 * The delay is read when the request is made, so changing it later does not affect responses under
 * way. Even a delay of 0 needs the clock to move.
 */
const answer = async <T>(value: T): Promise<T> => {
  await new Promise((resolve) => setTimeout(resolve, delay()))
  return value
}

const unmounts: (() => void)[] = []
/**
 * Mounts the composable in a component that renders nothing. Leaving the page is only recorded, as
 * the router's back is replaced.
 */
function open(kind: CloudDiskPageKind = 'personal', initialFolderId?: string) {
  const router = createRouter({ history: createMemoryHistory(), routes: [{ path: '/', component: {} }] })
  const back = vi.spyOn(router, 'back').mockReturnValue()
  let browse: ReturnType<typeof useCloudDiskBrowse> | undefined
  const app = createApp({
    setup() {
      browse = useCloudDiskBrowse({ kind, initialFolderId })
      return () => null
    },
  })
  app.use(store).use(router).mount(document.createElement('div'))
  unmounts.push(() => app.unmount())
  if (!browse) throw new Error('Not mounted')
  return { ...browse, back, close: () => app.unmount() }
}

type Browse = ReturnType<typeof open>
const names = ({ filteredFileList }: Browse) => filteredFileList.value.map(({ fileName }) => fileName)
const trail = ({ breadcrumbPath }: Browse) => breadcrumbPath.value.map(({ id }) => id)

beforeEach(() => {
  vi.useFakeTimers()
  updateI18nLocale('en-US')
  delay = () => 0
  vi.spyOn(console, 'error').mockReturnValue()
  vi.spyOn(console, 'warn').mockReturnValue()
  // Two files per folder, one ending in ' abc', so a search inside the folder has one row to keep
  // and one to hide.
  vi.spyOn(CloudDiskApi, 'getFiles').mockImplementation((_, { folderId = '', ...sorting } = {}) =>
    answer([file(`${listing(folderId, sorting)} abc`, folderId), file(listing(folderId, sorting), folderId)]),
  )
  vi.spyOn(CloudDiskApi, 'searchFiles').mockImplementation((_, { keyword, ...sorting }) =>
    answer([file(`found ${listing(keyword, sorting)}`)]),
  )
  // Subfolders are the parent's id plus a suffix: within 'a' they are 'aa', 'ab' and 'aabc'.
  vi.spyOn(CloudDiskApi, 'getFolders').mockImplementation((_, id = '') =>
    answer(['a', 'b', 'abc'].map((name) => folder(id + name))),
  )
  vi.spyOn(CloudDiskApi, 'getDiskUsage').mockImplementation(() =>
    answer({ usagePercentage: 1, usedSpaceFormatted: '1', totalSpaceFormatted: '2' }),
  )
  // Gives one record per letter: 'ab' yields 'a' and then 'ab'.
  vi.spyOn(CloudDiskApi, 'getFolderFullPath').mockImplementation((id) =>
    answer([...id].map((_, step) => folder(id.slice(0, step + 1)))),
  )
})
afterEach(() => {
  // Emptying the list while unmounting keeps these apps from being unmounted again after the next
  // test.
  for (const unmount of unmounts.splice(0)) unmount()
  useUserStore().resetState()
  vi.restoreAllMocks()
  vi.clearAllMocks()
  vi.useRealTimers()
})

/** Pseudo-random, the same in every run. */
function dice(seed: number) {
  let state = seed
  // Gives a whole number from 0 to sides - 1. With seed 1 the first state is 1,103,527,590, about
  // 0.51 of 2 ** 31, so roll(5) gives 2.
  return (sides: number) => {
    state = (state * 1_103_515_245 + 12_345) % 2 ** 31
    return Math.floor((state / 2 ** 31) * sides)
  }
}

// Takes 150 random steps and checks the rows against what the page claims to show. A failing walk
// can be repeated by its seed.
test.each([1, 2, 3])('the list always matches the path, sorting and search shown above it (walk %i)', async (seed) => {
  const roll = dice(seed)
  // Each request draws its own delay, so a later response can overtake an earlier one.
  delay = () => [0, 5, 40, 200, 900][roll(5)] ?? 0
  const browse = open()
  const { breadcrumbPath, searchedScope, searchedKeyword, sortBy, sortDir, fileList, folderList, searchKeyword } =
    browse
  // The guards skip a step that has no target at the moment. Back, for one, is only used inside a
  // folder, so the walk never leaves the page.
  const steps: (() => unknown)[] = [
    () => folderList.value[0] && browse.enterFolder(folderList.value[roll(2)] ?? folder('a')),
    () => browse.navigateToFolder('', undefined),
    () => breadcrumbPath.value[0] && browse.navigateToFolder(breadcrumbPath.value[0].id, 0),
    () => breadcrumbPath.value.length && browse.handleBackTap(),
    () => browse.handleSortChange(roll(2) ? 'name' : 'time', roll(2) ? 'asc' : 'desc'),
    () => {
      searchKeyword.value = ['abc', 'top', 'x', ''][roll(4)] ?? ''
    },
    browse.searchFiles,
    () => {
      browse.searchScope.value = roll(2) ? 'all' : 'folder'
    },
    browse.loadFiles,
  ]
  const check = () => {
    // The expected rows follow from what the page says was searched, not from what is typed in the
    // field or requested meanwhile.
    const where = searchedScope.value === 'all' ? searchedKeyword.value : (breadcrumbPath.value.at(-1)?.id ?? '')
    const expected = listing(where, [sortBy.value, sortDir.value])
    // Strips the marks before comparing: 'found abc name asc' becomes 'abc name asc', and 'ab time
    // desc abc' becomes 'ab time desc'. A list emptied while loading passes as well, since only
    // wrong rows are errors.
    for (const { fileName } of fileList.value) expect(fileName.replace(/^found | abc$/g, '')).toBe(expected)
    expect(
      fileList.value.every(({ fileName }) => fileName.startsWith('found') === (searchedScope.value === 'all')),
    ).toBe(true)
    for (const { id } of folderList.value)
      expect(id).toMatch(new RegExp(`^${breadcrumbPath.value.at(-1)?.id ?? ''}(a|b|abc)$`))
  }
  void browse.loadData()
  for (let step = 0; step < 150; step++) {
    void steps[roll(steps.length)]?.()
    // The limit is drawn anew for each round, and at most three rounds run. Often none does, so
    // several steps follow each other with no response in between.
    for (let tick = 0; tick < roll(4); tick++) {
      await vi.advanceTimersByTimeAsync([1, 20, 310, 1000][roll(4)] ?? 1)
      check()
    }
  }
  // Longer than the slowest response of 900 ms, so nothing may still be loading afterwards.
  await vi.advanceTimersByTimeAsync(2000)
  check()
  expect([browse.fileState.value, browse.folderState.value]).toEqual(['done', 'done'])
})

/**
 * One millisecond is enough for responses with a delay of 0.
 */
const later = (time = 1) => vi.advanceTimersByTimeAsync(time)
async function opened(...options: Parameters<typeof open>) {
  const browse = open(...options)
  void browse.loadData()
  await later()
  return browse
}

test('replaces the rows directly after a quick response, and clears them first for a slow one', async () => {
  const browse = await opened()
  const { fileState, fileList } = browse
  const states: string[] = []
  // A watcher with the default flush would miss a switch to 'loading' and back within one tick;
  // this one records every change.
  watch(fileState, (state) => states.push(state), { flush: 'sync' })
  browse.enterFolder(folder('a'))
  // Nothing moves before the response: the old path stays with the old rows.
  expect([trail(browse), fileList.value[0]?.folderId]).toEqual([[], ''])
  await later()
  // The empty list of states shows that 'loading' never appeared.
  expect([trail(browse), fileList.value[0]?.folderId, states]).toEqual([['a'], 'a', []])

  // The response now takes 500 ms. After 200 ms the old folder is still shown, after 400 ms the
  // new path with an empty list, and after 600 ms the rows.
  delay = () => 500
  browse.handleBackTap()
  await later(200)
  expect([trail(browse), fileState.value]).toEqual([['a'], 'done'])
  await later(200)
  expect([trail(browse), fileState.value, fileList.value]).toEqual([[], 'loading', []])
  await later(200)
  expect(fileState.value).toBe('done')
})

test('searches the disk or the folder, and sorting keeps the search', async () => {
  const browse = await opened()
  const { searchKeyword, searchScope, searchedKeyword, displayFolderList } = browse
  const shown = () => [searchedKeyword.value, names(browse), displayFolderList.value.length]
  searchKeyword.value = ' x '
  // Trimmed, ' x ' has one character, so no search starts and this can be awaited without moving
  // the clock.
  await browse.searchFiles()
  expect(messageWarning).toHaveBeenCalledExactlyOnceWith('Enter at least 2 characters to search')
  // The sort waits for a response on the fake clock, so awaiting it alone would never end; later()
  // moves the clock meanwhile.
  await Promise.all([browse.handleSortChange('name', 'asc'), later()])
  expect(shown()).toEqual(['', ['top name asc abc', 'top name asc'], 3])

  searchKeyword.value = ' ABC '
  await Promise.all([browse.searchFiles(), later()])
  // Typed but not searched for. Sorting has to repeat the search for 'ABC' and ignore this text.
  searchKeyword.value = 'a'
  await Promise.all([browse.handleSortChange('time', 'asc'), later()])
  expect(shown()).toEqual(['ABC', ['found ABC time asc'], 0])
  searchKeyword.value = 'ABC'
  // Changing the scope is enough to load the folder's rows again. The filter ignores case, so
  // 'ABC' keeps one file and the folder 'abc'.
  searchScope.value = 'folder'
  await later()
  expect(shown()).toEqual(['ABC', ['top time asc abc'], 1])
  searchKeyword.value = 'a'
  // Checked without waiting: inside the folder the filter follows the field at once, and a single
  // letter is too short to filter by.
  expect(shown()).toEqual(['', ['top time asc abc', 'top time asc'], 3])
  browse.exitSearch()
  await later()
  expect([browse.isSearching.value, names(browse).length]).toEqual([false, 2])
})

test('shows a failed load in place of the list, but keeps the list when a reload fails', async () => {
  const browse = await opened()
  // The first failure hits the reload of the shown folder, the second the opening of 'a'.
  vi.mocked(CloudDiskApi.getFiles).mockRejectedValueOnce('down').mockRejectedValueOnce('down')
  await browse.loadFiles()
  expect([browse.fileState.value, names(browse).length]).toEqual(['done', 2])
  browse.enterFolder(folder('a'))
  await later()
  // The path moves to 'a' despite the failure, and the old rows go, since they would belong to
  // another folder. The subfolders load independently.
  expect([trail(browse), browse.fileState.value, names(browse), browse.folderState.value]).toEqual([
    ['a'],
    'failed',
    [],
    'done',
  ])
  expect(vi.mocked(messageError).mock.calls).toEqual([['Failed to load files'], ['Failed to load files']])
  void browse.loadData()
  await later()
  expect(browse.fileState.value).toBe('done')
})

test('reloads when the connection is back: files may have been uploaded just before the break', async () => {
  const connection = useWsStore()
  connection.connected = true
  const browse = await opened()
  connection.connected = false
  // Lets the loss of the connection be noticed. Set back within the same tick, it would be no
  // change to a watcher with Vue's default flush.
  await later()
  vi.mocked(CloudDiskApi.getFiles).mockImplementation(() => answer([file('uploaded')]))
  connection.connected = true
  await later()
  expect(names(browse)).toEqual(['uploaded'])
})

test('opens the folder of a search result with its path, unless the user has navigated since', async () => {
  const browse = await opened()
  browse.searchKeyword.value = 'abc'
  await Promise.all([browse.searchFiles(), later()])
  delay = () => 50
  void browse.locateFileInCloud(file('x', 'ab'))
  await later(100)
  expect([trail(browse), browse.isSearching.value, browse.searchKeyword.value]).toEqual([['a', 'ab'], false, ''])
  // The path of 'b' is still being requested when the user goes to 'a'. Its response must not pull
  // the user away again.
  void browse.locateFileInCloud(file('x', 'b'))
  browse.navigateToFolder('a', 0)
  await later(100)
  expect(trail(browse)).toEqual(['a'])
  vi.mocked(CloudDiskApi.getFolderFullPath).mockRejectedValueOnce('gone')
  await browse.locateFileInCloud(file('x', 'b'))
  expect(messageWarning).toHaveBeenCalledExactlyOnceWith('Unable to locate the folder for this file')
})

test('Back opens each parent folder and then leaves the page, also when clicked quickly', async () => {
  const browse = await opened('personal', 'b')
  for (const id of ['ba', 'baa', 'baaa']) {
    browse.enterFolder(folder(id))
    await later()
  }
  // The path starts below the initial folder 'b', so it is 'ba', 'baa', 'baaa'. The second click
  // must count from the folder that the first one is opening, which leads to 'ba'.
  browse.handleBackTap()
  browse.handleBackTap()
  await later()
  expect([trail(browse), browse.currentFolderId.value]).toEqual([['ba'], 'ba'])
  // The first click returns to the initial folder 'b', the second leaves the page.
  browse.handleBackTap()
  browse.handleBackTap()
  expect(browse.back).toHaveBeenCalledOnce()
})

test('the team disk needs a department, counts failed loads and loads the record of its folder', async () => {
  // The department is the text 'null', which counts as none: the page is left before any files are
  // requested.
  useUserStore().setUser({ id: '1', name: '', deptId: 'null' })
  const stranger = await opened('team')
  expect([stranger.back.mock.calls.length, vi.mocked(CloudDiskApi.getFiles).mock.calls]).toEqual([1, []])
  expect(messageWarning).toHaveBeenCalledExactlyOnceWith('You do not have permission to access team cloud disk')

  useUserStore().setUser({ id: '1', name: '', deptId: '7' })
  for (const call of ['getFiles', 'getDiskUsage'] as const) vi.mocked(CloudDiskApi[call]).mockRejectedValueOnce('down')
  const browse = await opened('team', 'ab')
  // Both failures are summed up in one toast instead of one each.
  expect(messageError).toHaveBeenCalledExactlyOnceWith('2 item(s) failed to load. Please refresh.')
  await later()
  expect(browse.currentFolder.value).toMatchObject({ id: 'ab' })
  browse.enterFolder({ ...folder('aba'), ownerId: 'me' })
  await later()
  // The owner is known from the record that was passed in; the mocked path response has none.
  expect(browse.currentFolder.value).toMatchObject({ id: 'aba', ownerId: 'me' })
  browse.enterFolder(folder('abaa'))
  await later()
  const way = vi.mocked(CloudDiskApi.getFolderFullPath)
  // The first request is never answered, so after Back the record can only be the one remembered
  // from before. The second, made by loadData, brings the new owner.
  way.mockReturnValueOnce(new Promise(() => {})).mockResolvedValueOnce([{ ...folder('aba'), ownerId: 'you' }])
  browse.handleBackTap()
  await later()
  // Otherwise the buttons of a user who may write would vanish for a moment.
  expect(browse.currentFolder.value).toMatchObject({ id: 'aba', ownerId: 'me' })
  void browse.loadData()
  await later()
  expect(browse.currentFolder.value).toMatchObject({ id: 'aba', ownerId: 'you' })
  browse.navigateToFolder('')
  await later()
  expect(browse.currentFolder.value).toBeNull()
  // A record passed in when entering wins over the one remembered for the same folder, which still
  // names 'you'.
  browse.enterFolder({ ...folder('aba'), ownerId: 'they' })
  await later()
  expect(browse.currentFolder.value).toMatchObject({ id: 'aba', ownerId: 'they' })
})

test('shows no failure after the page was left', async () => {
  const browse = open('team')
  // Needed for the test to mean anything: without a department the team disk requests no files,
  // and nothing could fail.
  useUserStore().setUser({ id: '1', name: '', deptId: '7' })
  vi.mocked(CloudDiskApi.getFiles).mockRejectedValueOnce('down')
  void browse.loadData()
  // Unmounts before the rejection is handled, so the failure reaches a page that is already gone.
  browse.close()
  await later()
  expect(messageError).not.toHaveBeenCalled()
})
