/*
 * Checks the cloud disk requests against a fake `fetch`, so the real address building, caching,
 * checks and error handling run without a network. `answer` queues the data for one request, and
 * `asked` lists the addresses requested so far. Each test starts with a cleared token, which also
 * starts a new session for the cached configuration.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { AuthApi } from '@/api/AuthApi'
import { updateI18nLocale } from '@/locales'
import { type CloudDiskConfig, CloudDiskType } from '../types'
import { CloudDiskApi } from './CloudDiskApi'
import { CloudDiskApiError } from './CloudDiskApiError'
import { parseAllowedFileTypes } from './uploadCheck'

const { PERSONAL, TEAM } = CloudDiskType
const MB = 1024 * 1024
const server = vi.fn<typeof fetch>()
/**
 * Queued answers are used up before the default one from `beforeEach`.
 */
const answer = (data: unknown) =>
  server.mockImplementationOnce(async () => new Response(JSON.stringify({ code: 200, data })))
/**
 * Keeps only what follows 'cloudDisk' in the address, such as '/team/folders'.
 */
const asked = () => server.mock.calls.map(([address]) => String(address).split('cloudDisk')[1])

beforeEach(() => {
  AuthApi.clearToken()
  updateI18nLocale('en-US')
  // Also drops queued answers that the previous test didn't use.
  server.mockReset()
  // Builds a new response for each request, because a body can be read only once.
  server.mockImplementation(async () => new Response(JSON.stringify({ code: 200, data: [] })))
  vi.stubGlobal('fetch', server)
  vi.spyOn(console, 'error').mockReturnValue()
})
afterEach(() => vi.restoreAllMocks())

test.each([
  [() => CloudDiskApi.getFiles(PERSONAL), '/personal/files?sortBy=time&sortDir=desc'],
  [
    () => CloudDiskApi.getFiles(TEAM, { folderId: '7', sortBy: 'name', sortDir: 'asc' }),
    '/team/files?sortBy=name&sortDir=asc&folderId=7',
  ],
  [
    () => CloudDiskApi.searchFiles(PERSONAL, { keyword: ' a&b +1 ' }),
    '/personal/search?keyword=a%26b%20%2B1&sortBy=time&sortDir=desc',
  ],
  [() => CloudDiskApi.getFolders(TEAM), '/team/folders'],
  [() => CloudDiskApi.getFolders(TEAM, '7'), '/team/folders?parentId=7'],
  [() => CloudDiskApi.getShareFolderContent('a/b', '7'), '/share/a%2Fb?folderId=7'],
  [
    () => CloudDiskApi.checkEntryExists(TEAM, ' a b ', '7'),
    '/folder/entryExists?folderId=7&fileName=a+b&teamDisk=true',
  ],
  [() => CloudDiskApi.checkEntryExists(PERSONAL, 'a'), '/folder/entryExists?fileName=a'],
  [() => CloudDiskApi.checkEntryExists(PERSONAL, ' '), undefined],
  [() => CloudDiskApi.getRecycleItems(TEAM, { page: 3, deptId: '9' }), '/team/recycle?page=2&size=20&deptId=9'],
  [() => CloudDiskApi.getRecycleItems(PERSONAL, { page: 0, deptId: '9' }), '/personal/recycle?page=0&size=20'],
  [() => CloudDiskApi.emptyRecycleBin(TEAM), '/team/recycle/empty'],
])('%s requests %s', async (call, address) => {
  await call()
  // When no request was made, as for a blank entry name, the first address is undefined.
  expect(asked()[0]).toBe(address)
})

test('requests the configuration once per session, and again after a failure', async () => {
  // Both calls share one request, so a single failure rejects both. The next pair shares a second
  // request and the fifth call uses its result, which makes two requests in all.
  server.mockRejectedValueOnce('down')
  const both = () => Promise.all([CloudDiskApi.getConfig(), CloudDiskApi.getConfig()])
  await expect(both()).rejects.toThrow()
  answer({ enabled: true })
  expect(await both()).toEqual([{ enabled: true }, { enabled: true }])
  expect(await CloudDiskApi.getConfig()).toEqual({ enabled: true })
  expect(asked()).toHaveLength(2)

  // The next sign-in may use another server.
  AuthApi.clearToken()
  // A cleared token gives a new session, so the cached `enabled: true` no longer applies and this
  // answer is fetched.
  answer({ enabled: false })
  expect(await CloudDiskApi.getConfig()).toEqual({ enabled: false })
})

const file = (size: number, name = 'a.pdf', type = '') => {
  const made = new File([], name, { type })
  // An own property hides the built-in size, so a file of 50 MB or even 2 ** 40 bytes takes up no
  // such memory.
  return Object.defineProperty(made, 'size', { value: size })
}
/**
 * The limits are in MB. The personal limit of 50 is stricter than the general 100, and the team's
 * 0 sets no limit of its own: 50 MB and one byte is refused on the personal disk but passes on the
 * team's.
 */
const limits = { enabled: true, maxFileSize: 100, personalStorageLimit: 50, teamStorageLimit: 0 }
/**
 * Mixes upper case, a leading star and two kinds of separator on purpose; the refusal below lists
 * the types as '.pdf, .docx, image/png'.
 */
const types = { enabled: true, allowedFileTypes: '*.PDF；.docx，image/png' }

test.each<[string, CloudDiskConfig, File | undefined, string | undefined, CloudDiskType?]>([
  ['no file', limits, undefined, 'File is required'],
  ['an empty file', limits, file(0), 'File size cannot be 0'],
  ['a disk that is off', { enabled: false }, file(1), 'Cloud disk is disabled. Upload is unavailable'],
  ['the limit', limits, file(50 * MB), undefined],
  ['a byte more', limits, file(50 * MB + 1), 'File size must not exceed 50MB'],
  ['the other disk', limits, file(50 * MB + 1), undefined, TEAM],
  ['no limit', { enabled: true, maxFileSize: -1 }, file(2 ** 40), undefined],
  ['a type that is listed', types, file(1, 'A.B.Pdf'), undefined],
  ['a kind that is listed', types, file(1, 'picture', 'image/PNG'), undefined],
  ['another type', types, file(1, 'a.exe'), 'File type not supported. Please upload .pdf, .docx, image/png'],
  ['a name that only begins with a dot', types, file(1, '.pdf'), expect.stringContaining('not supported')],
  ['any type', { enabled: true, allowedFileTypes: 'pdf,*' }, file(1, 'README'), undefined],
  ['a list that names none', { enabled: true, allowedFileTypes: ' *. ' }, file(1, 'README'), undefined],
])('checks an upload: %s', async (_, config, upload, refusal, diskType = PERSONAL) => {
  answer(config)
  const check = CloudDiskApi.validateUploadFile(upload, diskType)
  // Without an expected refusal, awaiting is the whole check: a rejection fails the test.
  if (refusal) await expect(check).rejects.toMatchObject({ name: 'CloudDiskApiError', message: refusal })
  else await check
})

test('splits the allowed types at any separator', () => {
  // A bare 'jpg' gets a dot and '*.pdf' loses its star, while a type with a slash stays as it is.
  // Upper case is kept here.
  expect(parseAllowedFileTypes('jpg|PNG, *.pdf；image/png')).toEqual(['.jpg', '.PNG', '.pdf', 'image/png'])
  expect(parseAllowedFileTypes(null)).toEqual([])
})

test.each([
  [() => CloudDiskApi.searchFiles(PERSONAL, { keyword: ' a ' }), 'Search keyword must contain at least 2 characters'],
  [() => CloudDiskApi.searchFiles(PERSONAL, { keyword: ' ' }), 'Search keyword is required'],
  [() => CloudDiskApi.updateTeamFolderPermission(' '), 'Folder ID is required'],
  [
    () => CloudDiskApi.createFolderShare('7', { targetUserIds: [], expireTime: Date.now() }),
    'Share expiration must be after the current time',
  ],
])('%s throws without a request', async (call, reason) => {
  // These methods are asynchronous or wrapped, so a failed check arrives as a rejection and not as
  // an exception at the call.
  await expect(call()).rejects.toThrow(reason)
  expect(asked()).toEqual([])
})

test('a failed search throws an error with a readable message', async () => {
  // The response has no body to explain the failure, so the readable text has to come from the
  // client.
  server.mockResolvedValueOnce(new Response('', { status: 502 }))
  const search = CloudDiskApi.searchFiles(PERSONAL, { keyword: 'abc' })
  // Both expectations use the same promise, so one request and one queued answer are enough.
  await expect(search).rejects.toThrow(CloudDiskApiError)
  await expect(search).rejects.toThrow('Cloud disk service is unavailable. Try again later')
})
