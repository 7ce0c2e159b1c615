/*
 * Tests the cloud disk over real HTTP calls to one server that runs for all the tests here.
 * `diskOf` signs a person in and returns a function that makes calls as that person and unwraps
 * `data`. The tests share the disks, so folders that one test leaves behind are still there for
 * the next; expectations therefore look for particular entries where others may exist.
 */
import { afterAll, expect, it } from 'vitest'
import { startServerSomewhere } from '../../test/server'
import type {
  CloudDiskFileItem,
  CloudDiskFolderItem,
  CloudDiskRecyclePage,
  CloudDiskShareContent,
} from '../../ui/plugins/cloud-disk/types'
import { staff } from './seed/people'

const { host, server } = await startServerSomewhere()
afterAll(() => server.close())

function diskOf(loginName: string) {
  const headers = { 'sa-token': server.control.signIn(loginName) }
  return async <T>(call: string, body?: object) => {
    const [method, path] = call.split(' ')
    // A form goes out without a content type of ours: `fetch` adds the one with the boundary that
    // separates the parts.
    const isForm = body instanceof FormData
    const response = await fetch(`http://${host}:8080/tiq/plugin/cloudDisk/${path}`, {
      method,
      headers: isForm ? headers : { ...headers, 'Content-Type': 'application/json' },
      body: isForm ? body : body && JSON.stringify(body),
    })
    return (await response.json()).data as T
  }
}

it('stores, finds, deletes and restores an uploaded file', async () => {
  const emma = diskOf('emma')
  const folder = await emma<CloudDiskFolderItem>('POST personal/folder', { folderName: 'Tax', parentId: '' })
  const form = new FormData()
  form.append('file', new File(['17 %'], 'Rates +1.txt'))
  form.append('folderId', folder.id)
  const file = await emma<CloudDiskFileItem>('POST personal/upload', form)
  expect(await (await fetch(file.fileUrl)).text()).toBe('17 %')
  // The keyword decodes to `RATES +`, so the search must ignore case. A bare `+` in the query
  // would arrive as a space.
  expect(await emma('GET personal/search?keyword=RATES%20%2B')).toEqual([file])

  expect(await emma('DELETE files', { fileIds: [file.id] })).toBe(1)
  const bin = await emma<CloudDiskRecyclePage>('GET personal/recycle?page=0&size=20')
  expect(bin).toMatchObject({ totalElements: 1, content: [{ name: 'Rates +1.txt', folderPath: 'Tax' }] })
  expect(await emma('POST personal/recycle/restore', { fileIds: [file.id] })).toBe(1)
  expect(await emma(`GET personal/files?folderId=${folder.id}`)).toEqual([file])

  // The file goes into the bin before its folder does. When it is restored, the folder no longer
  // exists, so the file must reappear at the top of the disk, with an empty `folderId`.
  await emma(`DELETE file/${file.id}`)
  await emma(`DELETE personal/folder/${folder.id}`)
  await emma('POST personal/recycle/restore', { fileIds: [file.id] })
  expect(await emma('GET personal/files?sortBy=name')).toContainEqual({ ...file, folderId: '' })
})

it('has one disk per department, and opens a shared folder with its key', async () => {
  const [lilei, james, emma] = ['lilei', 'james', 'emma'].map(diskOf)
  const folder = await lilei?.<CloudDiskFolderItem>('POST team/folder', { folderName: 'Sprint', parentId: '' })
  const names = async (disk = emma) =>
    (await disk?.<CloudDiskFolderItem[]>('GET team/folders'))?.map(({ folderName }) => folderName)
  expect(await names(james)).toContain('Sprint')
  expect(await names(emma)).not.toContain('Sprint')

  // No targets makes this a link: Emma, who does not see the folder in her own team's list, can
  // open it with the key alone.
  const share = { targetUserIds: [], expireTime: Date.now() + 60_000, allowEdit: false }
  const key = await lilei?.<string>(`POST folder/${folder?.id}/share`, share)
  const content = await emma?.<CloudDiskShareContent>(`GET share/${key}`)
  expect(content).toMatchObject({ valid: true, currentFolderName: 'Sprint' })
  expect(await emma?.('GET share/other')).toEqual({ valid: false })
})

/** Returns true if the server carried the call out. */
const isDone = (answer: unknown) => !Object.hasOwn(Object(answer), 'errorCode')

it('enforces the permissions on a team disk', async () => {
  const [master, admin, owner, member] = ['lilei', 'james', 'zhangwei', 'build'].map(diskOf)
  const folders = await owner?.<CloudDiskFolderItem[]>('GET team/folders')
  // Compares with `false` because a folder without this field is open to all readers.
  const { id } = folders?.find(({ readAll }) => readAll === false) ?? {}
  const memberId = staff.find(({ loginName }) => loginName === 'build')?.id
  /** Returns which of these succeed: list the folder, list its content, add a folder, change its permissions. */
  const rights = async (disk = member) => {
    const listed = await disk?.<CloudDiskFolderItem[]>('GET team/folders')
    const found = await disk?.<CloudDiskFileItem[]>('GET team/search?keyword=Bands')
    const files = await disk?.(`GET team/files?folderId=${id}`)
    // A random name keeps the repeated runs of `rights` from colliding with each other's folders.
    const made = await disk?.('POST team/folder', { folderName: crypto.randomUUID(), parentId: id })
    // Whoever may grant also leaves this state behind: the member may read but not write. The
    // first check of the member below relies on it.
    const form = { readAll: false, readUserIds: [memberId], writeAll: false, writeUserIds: [] }
    const granted = await disk?.(`PUT team/folder/${id}/permission`, form)
    return [listed?.some((folder) => folder.id === id), !!found?.length, ...[files, made, granted].map(isDone)]
  }
  for (const disk of [master, admin, owner]) expect(await rights(disk)).toEqual([true, true, true, true, true])
  expect(await rights(member)).toEqual([true, true, true, false, false])
  const change = (form: object) =>
    master?.(`PUT team/folder/${id}/permission`, { readAll: false, writeAll: false, ...form })
  // The member is now only on the write list. Reading still succeeds, because `mayRead` accepts
  // either right.
  await change({ writeUserIds: [memberId] })
  expect(await rights(member)).toEqual([true, true, true, true, false])
  // With neither list sent, the member loses both rights, and the folder also disappears from
  // listings and search.
  await change({})
  expect(await rights(member)).toEqual([false, false, false, false, false])
})

it('lets the receivers of a share list its folders until it expires', async () => {
  const [lilei, emma, sofia] = ['lilei', 'emma', 'sofia'].map(diskOf)
  const top = await lilei?.<CloudDiskFolderItem[]>('GET personal/folders')
  const id = top?.find(({ folderName }) => folderName.includes('Projects'))?.id
  const below = (await lilei?.<CloudDiskFolderItem[]>(`GET personal/folders?parentId=${id}`))?.[0]
  const targetUserIds = [staff.find(({ loginName }) => loginName === 'emma')?.id]
  // The share covers only the subfolder and lasts 500 ms; the checks that expect access must
  // finish within that time.
  await lilei?.(`POST folder/${below?.id}/share`, { targetUserIds, expireTime: Date.now() + 500 })
  const list = (disk = emma, parentId = below?.id) => disk?.(`GET personal/folders?parentId=${parentId}`)
  expect(await list()).toHaveLength(1)
  // The path starts at the shared folder, so the parent's name stays hidden from the receiver.
  expect(await emma?.(`GET folder/${below?.id}/fullPath`)).toMatchObject([{ folderName: '2026' }])
  // Sofia is not a target, and Emma asks for the folder above the shared one: a share reaches
  // downwards only.
  expect([await list(sofia), await list(emma, id)].map(isDone)).toEqual([false, false])
  // The expiry was counted from before the share call, so waiting the full 500 ms from here passes
  // it.
  await new Promise((resolve) => setTimeout(resolve, 500))
  expect(isDone(await list())).toBe(false)
})
