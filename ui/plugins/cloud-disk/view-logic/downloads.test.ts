/*
 * Runs the real download code against a fake desktop host and a mocked disk API. The fake host
 * records requested files in `saved` and announced folders in `folders`; a test then plays the
 * host's reports through `report`, which decides when a folder download ends. All of this state is
 * shared and emptied after each test.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { render, type VNode } from 'vue'
import { messageError, messageSuccess, toast } from '@/constants/toasts'
import { updateI18nLocale } from '@/locales'
import { downloadManager } from '@/view-logic/platform/DownloadManager'
import type { IWindowControl } from '@/view-logic/platform/windowControl'
import { CloudDiskApi } from '../api/CloudDiskApi'
import { type CloudDiskFileItem, type CloudDiskFolderItem, CloudDiskType } from '../types'
import { downloadCloudDiskFile } from './downloadCloudDiskFile'
import { downloadFolder } from './downloadFolder'

// The automatic mocks return undefined, so `toast` gets a result with `close` before each test.
vi.mock('@/constants/toasts')

const folder = (id: string) => ({ id, folderName: id.toUpperCase() }) as CloudDiskFolderItem
const file = (fileName: string, folderId = '') => ({ fileName, folderId, fileUrl: `/${fileName}` }) as CloudDiskFileItem

/** Folder "b" is in "a"; it has the subfolders "c" with a file and "d", which is empty. */
const files: Record<string, string[]> = { b: ['1.txt', '2.txt'], c: ['3.txt'] }
const saved: string[] = []
/**
 * Keyed by ID, so a folder that is announced again keeps its place and takes the latest path.
 */
const folders = new Map<string, string>()
const windowControl = {
  isWeb: false,
  saveFileToLocal: vi.fn((_: string, name: string) => void saved.push(name)),
  saveCloudFileToLocal(url: string, name: string, _: string, infos: { id: string; path: string }[]) {
    this.saveFileToLocal(url, name)
    this.createFolderIndexes(infos)
  },
  createFolderIndexes(infos: { id: string; path: string }[]) {
    for (const { id, path } of infos) folders.set(id, path)
  },
}
type Report = (event: unknown, url: string, name: string, size: number, total: number, status: string) => void
/**
 * Has to be empty again after a download, which shows that the listener was removed.
 */
const listeners = new Set<Report>()
vi.stubGlobal('desktopBridge', {
  ipcBridge: {
    on: (_: string, listener: Report) => listeners.add(listener),
    removeListener: (_: string, listener: Report) => listeners.delete(listener),
  },
})
/** The host reports on a file. */
const report = (name: string, status: string) => {
  // Downloads are matched by address, so this has to be built just as `file` builds it.
  for (const hear of listeners) hear({}, `/${name}`, name, 0, 0, status)
}

const control = windowControl as unknown as IWindowControl
const download = () => downloadFolder(folder('b'), CloudDiskType.PERSONAL, control)

beforeEach(() => {
  updateI18nLocale('en-US')
  vi.mocked(toast).mockReturnValue({ close: vi.fn() })
  vi.spyOn(console, 'error').mockReturnValue()
  vi.spyOn(console, 'warn').mockReturnValue()
  vi.spyOn(CloudDiskApi, 'getFolderFullPath').mockResolvedValue([folder('a'), folder('b')])
  // Folders without an entry, such as "d", have no files.
  vi.spyOn(CloudDiskApi, 'getFiles').mockImplementation(async (_, { folderId = '' } = {}) =>
    (files[folderId] ?? []).map((name) => file(name, folderId)),
  )
  // Only "b" has subfolders, which ends the recursion at "c" and "d".
  vi.spyOn(CloudDiskApi, 'getFolders').mockImplementation(async (_, id) =>
    id === 'b' ? [folder('c'), folder('d')] : [],
  )
})
afterEach(() => {
  saved.length = 0
  folders.clear()
  // A download that still counts as running would be refused when a later test requests the same
  // file.
  downloadManager.clearAll()
  vi.restoreAllMocks()
  vi.clearAllMocks()
})

test('downloads a folder with its subfolders, and says so when the last file is stored', async () => {
  const done = download()
  // Reports on files that are not pending yet would be ignored, so all three have to be requested
  // first.
  await vi.waitFor(() => expect(saved).toHaveLength(3))
  report('1.txt', 'complete')
  report('2.txt', 'complete')
  report('3.txt', 'progress')
  // Gives waiting promises a turn; a success notice that came too early would show up now.
  await new Promise((resolve) => setTimeout(resolve))
  expect(messageSuccess).not.toHaveBeenCalled()
  report('3.txt', 'complete')
  await done
  expect(saved).toEqual(['A/B/1.txt', 'A/B/2.txt', 'A/B/C/3.txt'])
  expect([...folders.values()]).toEqual(['A', 'A/B', 'A/B/C', 'A/B/D'])
  // The paths of subfolders are put together from their names, without further requests.
  expect(CloudDiskApi.getFolderFullPath).toHaveBeenCalledOnce()
  expect(messageSuccess).toHaveBeenCalledExactlyOnceWith('Folder "B" downloaded with 3 file(s)')
})

test('names the files of a folder that failed, and stops at a folder that can not be read', async () => {
  // Only the first request throws: "1.txt" fails at once, and the other two files still reach the
  // host.
  windowControl.saveFileToLocal.mockImplementationOnce(() => {
    throw new Error('no host')
  })
  const done = download()
  await vi.waitFor(() => expect(saved).toHaveLength(2))
  report('2.txt', 'complete')
  // The second report finds the file no longer pending and is ignored; otherwise it would be
  // listed twice.
  for (const _ of [1, 2]) report('3.txt', 'error')
  await done
  const notice = document.createElement('div')
  render(vi.mocked(toast).mock.calls[0]?.[1] as VNode, notice)
  // The summary and the list items follow each other without spaces because `textContent` adds
  // none.
  expect(notice.textContent).toBe('Folder "B" downloaded: 1 success, 2 failedA/B/1.txtA/B/C/3.txt')
  expect(messageSuccess).not.toHaveBeenCalled()

  // The files of "b" are already requested and pending at this point, yet the download ends
  // without waiting for them.
  vi.mocked(CloudDiskApi.getFolders).mockRejectedValueOnce('down')
  await download()
  expect(messageError).toHaveBeenCalledExactlyOnceWith('Failed to download folder')
  expect(listeners.size).toBe(0)
})

// Without a path in the third column, the request for it fails. The last file has no folder ID, so
// neither the server's path nor the trail is used.
test.each([
  ['its folders', file('x', 'b'), [folder('a'), folder('b')], 'A/B/x'],
  ['the trail, where the server does not tell', file('x', 'b'), undefined, 'Trail/x'],
  ['the top of the disk', file('x'), undefined, 'x'],
])('saves a file below %s', async (_, found, way, name) => {
  if (way) vi.mocked(CloudDiskApi.getFolderFullPath).mockResolvedValue(way)
  else vi.mocked(CloudDiskApi.getFolderFullPath).mockRejectedValue('down')
  await downloadCloudDiskFile(found, control, [{ id: 't', name: 'Trail' }])
  // The first download is still running.
  await downloadCloudDiskFile(found, control, [{ id: 't', name: 'Trail' }])
  // One name after two calls: the second one was refused and never reached the host.
  expect(saved).toEqual([name])
})
