/*
 * Tests the ways a folder or file leaves the cloud disk, as a card in a chat, as a forwarded file
 * or as a link, and what the receiver sees on the card and in the dialog behind it. Forwarding
 * runs through the real chat store, so the tests read the sent messages from there. Only the outer
 * ends are replaced: the requests, the picker, the toasts, the clipboard and the opener of the
 * dialog.
 */
import { flushPromises, mount } from '@vue/test-utils'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { openUserPicker } from '@/components/picker/openUserPicker'
import { messageError, messageSuccess } from '@/constants/toasts'
import { i18n, updateI18nLocale } from '@/locales'
import { useChatStore } from '@/store/chatStore'
import { useUserStore } from '@/store/userStore'
import { useWsStore } from '@/store/wsStore'
import type { Message, UserSelectItem } from '@/types'
import { copyTextToClipboard } from '@/view-logic/menu/clipboard'
import { CloudDiskApi } from '../api/CloudDiskApi'
import MessageCloudDiskFolder from '../components/MessageCloudDiskFolder.vue'
import { type CloudDiskFileItem, type CloudDiskFolderItem, CloudDiskType } from '../types'
import { copyShareFolderLink } from './copyShareFolderLink'
import { forwardFiles } from './forwardFiles'
import { forwardFolder } from './forwardFolder'
import { showCloudDiskFolderContent } from './showCloudDiskFolderContent'
import { useCloudDiskFolderContentDialog } from './useCloudDiskFolderContentDialog'

vi.mock('@/constants/toasts')
vi.mock('@/components/picker/openUserPicker')
// Awaits the text like a real copy, so a link whose creation fails rejects here too and reaches
// the caller's error handling.
vi.mock('@/view-logic/menu/clipboard', () => ({ copyTextToClipboard: vi.fn(async (text) => void (await text)) }))
vi.mock('./showCloudDiskFolderContent')

const folder = (id: string) => ({ id, folderName: id.toUpperCase(), createTime: 1 }) as CloudDiskFolderItem
/**
 * The type is the text after the dot in its original case, so 'a.HEIC' has the type 'HEIC'.
 */
const file = (fileName: string) =>
  ({ id: fileName, fileName, fileUrl: `/${fileName}`, fileType: fileName.split('.')[1] ?? '' }) as CloudDiskFileItem

/** Chooses these chats in the picker. Returns the messages that were sent to them. */
async function choose(...targets: [id: string, chatType: string][]): Promise<Message[]> {
  const [options] = vi.mocked(openUserPicker).mock.lastCall ?? []
  // This await does not cover the sending, because the picker's callback starts it without
  // returning its promise. The wait below does that.
  await options?.onConfirm(targets.map(([id, chatType]) => ({ id, chatType }) as UserSelectItem))
  const chatStore = useChatStore()
  // Runs again until a success or error toast has appeared. Toasts left from an earlier step would
  // end it too soon, so mocks must be cleared between two calls of choose in one test.
  await vi.waitFor(() => {
    // The server accepts all messages sent so far.
    for (const [id] of targets) chatStore.addHistory(chatStore.chatMessage[id] ?? [], id)
    expect([messageSuccess, messageError].some((toast) => vi.mocked(toast).mock.calls.length)).toBe(true)
  })
  return targets.flatMap(([id]) => chatStore.chatMessage[id] ?? [])
}

beforeEach(() => {
  vi.clearAllMocks()
  updateI18nLocale('en-US')
  useChatStore().resetState()
  useWsStore().connected = true
  useUserStore().setUser({ id: 'me', name: 'Emma' })
  // All three are of type 'friend' here. A test that picks 'team' as a 'group' thereby shows that
  // the type in the message comes from the picker.
  useChatStore().chats = ['ann', 'bob', 'team'].map((id) => ({ id, name: id, avatar: '', type: 'friend' }))
  vi.spyOn(console, 'error').mockReturnValue()
  vi.spyOn(console, 'warn').mockReturnValue()
})
afterEach(() => vi.restoreAllMocks())

test('shares a folder with all chats by one key, also if counting its files fails', async () => {
  vi.spyOn(CloudDiskApi, 'getFiles').mockRejectedValue('down')
  const share = vi.spyOn(CloudDiskApi, 'createFolderShare').mockResolvedValue('key')
  forwardFolder(folder('plans'), CloudDiskType.TEAM)
  const sent = await choose(['ann', 'friend'], ['team', 'group'])
  // A single request names both chats, so they share one key and one expiry time.
  expect(share.mock.lastCall).toMatchObject(['plans', { targetUserIds: ['ann', 'team'] }])
  // Taken from the request because it depends on the clock. The cards must carry exactly this
  // value.
  const expireTime = share.mock.lastCall?.[1].expireTime
  const record = { id: 'plans', name: 'PLANS', creatorName: 'Emma', fileCount: 0, diskType: 'team', shareKey: 'key' }
  const message = { messageType: 'cloud_disk_folder', content: 'Shared the folder "PLANS"' }
  expect(sent).toMatchObject(
    ['friend', 'group'].map((chatType) => ({ ...message, chatType, extend: { ...record, expireTime } })),
  )

  // Removes the success toast of the first half, which would otherwise let choose return before
  // the refusal is reported.
  vi.clearAllMocks()
  share.mockRejectedValue('refused')
  forwardFolder(folder('plans'), CloudDiskType.TEAM)
  // 'bob' got nothing in the first half, so an empty list proves that no card is sent without a
  // share.
  expect(await choose(['bob', 'friend'])).toEqual([])
  expect(messageError).toHaveBeenCalledExactlyOnceWith('Failed to create folder share')
})

test('forwards images as images and other files as files, by their address on the disk', async () => {
  // The upper-case ending checks that images are recognised whatever the case of their type.
  forwardFiles(['a.HEIC', 'b.pdf'].map(file))
  const sent = await choose(['ann', 'friend'], ['bob', 'friend'])
  expect(sent.map(({ chatId, messageType, extend }) => [chatId, messageType, extend?.url])).toEqual([
    ['ann', 'image', '/a.HEIC'],
    ['ann', 'file', '/b.pdf'],
    ['bob', 'image', '/a.HEIC'],
    ['bob', 'file', '/b.pdf'],
  ])
  // One toast sums up all four messages: two files times two chats.
  expect(messageSuccess).toHaveBeenCalledExactlyOnceWith('Shared 2 file(s) to 2 conversation(s)')
})

test('a share link encodes any folder name', async () => {
  const share = vi.spyOn(CloudDiskApi, 'createFolderShare').mockResolvedValue('k/1')
  await copyShareFolderLink({ ...folder('7'), folderName: 'Q1 & Q2' })
  const [link] = vi.mocked(copyTextToClipboard).mock.lastCall ?? []
  // The slash in the key becomes %2F and the & in the name %26; unencoded, the & would end the
  // name at 'Q1 '. The start of the pattern demands a single slash before the #.
  expect(await link).toMatch(
    /[^/]\/#\/plugins\/cloud-disk\/views\/ShareFolder\?shareKey=k%2F1&folderId=7&folderName=Q1%20%26%20Q2$/,
  )
  share.mockRejectedValue(new TypeError('no answer'))
  await copyShareFolderLink(folder('7'))
  expect(messageError).toHaveBeenCalledExactlyOnceWith('Failed to create share link')
})

test('the dialog shows the folder that was opened last, and requests the shared folder without an id', async () => {
  // Holds one resolver per request, in the order of the requests, so the test can answer them late
  // or in the wrong order.
  const answers: ((name: string, valid?: boolean) => void)[] = []
  const ask = vi.spyOn(CloudDiskApi, 'getShareFolderContent').mockImplementation(
    () =>
      new Promise((resolve) => {
        answers.push((id, valid = true) => resolve({ valid, folders: [folder(id)], currentFolderName: 'New name' }))
      }),
  )
  const { state, path, ...dialog } = useCloudDiskFolderContentDialog({
    folder: { id: 'top', name: 'Old name' },
    diskType: CloudDiskType.PERSONAL,
    shareKey: 'key',
  })
  const names = () => path.value.map(({ name }) => name)
  // Request 0 was sent by the composable itself when it was set up.
  answers[0]?.('a')
  await flushPromises()
  void dialog.openSubFolder(folder('a'))
  // A quick response replaces the previous rows, and the path changes with them.
  expect([state.value.is, names()]).toEqual(['done', ['New name']])
  answers[1]?.('b')
  await flushPromises()
  void dialog.openSubFolder(folder('b'))
  void dialog.navigateToFolder('a', 0)
  // Request 3, for 'a', is answered before request 2, for 'b'. The late response must be dropped,
  // though it arrives last.
  answers[3]?.('last')
  answers[2]?.('b')
  await flushPromises()
  expect(state.value).toMatchObject({ is: 'done', content: { folders: [{ id: 'last' }], share: { expireTime: 0 } } })
  // The top entry took its name from the response, in place of 'Old name' on the card.
  expect(names()).toEqual(['New name', 'A'])
  void dialog.navigateToFolder('')
  answers[4]?.('', false)
  await flushPromises()
  expect(state.value).toEqual({ is: 'failed', reason: 'The share has expired. Ask the sender to share again' })
  // The id 'top' is never sent: the key alone stands for the shared folder, both at the start and
  // on the way back to it.
  expect(ask.mock.calls.map(([, id]) => id)).toEqual([undefined, 'a', 'b', 'a', undefined])
})

/**
 * The smallest record that counts as valid; the tests below add fields to it or spoil one.
 */
const shared = {
  id: '1',
  name: 'Plans',
  creatorId: '2',
  creatorName: 'Ann',
  createTime: 1,
  fileCount: 0,
  diskType: 'team',
}
const card = (extend: object) =>
  mount(MessageCloudDiskFolder, {
    global: { plugins: [i18n] },
    props: { message: { messageType: 'cloud_disk_folder', extend } as Message },
  })

// Without a share key only the owner is shown. With one, a missing expiry reads 'Unknown' and one
// that is not a time 'Invalid time', while access is 'View only' unless editing is allowed. The
// date is built in local time, where month 2 is March, so the expected text holds in any time
// zone.
test.each([
  [{}, ['Owner: Ann']],
  [{ shareKey: 'k' }, ['Owner: Ann', 'Expires: Unknown', 'Access: View only']],
  [{ shareKey: 'k', expireTime: 'soon', allowEdit: true }, ['Owner: Ann', 'Expires: Invalid time', /Editable/]],
  [
    { shareKey: 'k', expireTime: new Date(2024, 2, 5, 9, 7).getTime() },
    ['Owner: Ann', 'Expires: 2024-03-05 09:07', /./],
  ],
])('a card with %j shows who shared it and its permission', (more, rows) => {
  const said = card({ ...shared, ...more })
    .findAll('p')
    .map((row) => row.text())
  expect(said).toEqual(rows.map((row) => (typeof row === 'string' ? row : expect.stringMatching(row))))
})

test('a card of an invalid folder cannot be opened, and a failure to open is reported', async () => {
  // An empty name, a count given as text and an unknown disk each suffice to take the button away.
  for (const broken of [{ creatorName: '' }, { fileCount: '3' }, { diskType: 'attic' }]) {
    expect(
      card({ ...shared, ...broken })
        .find('button')
        .exists(),
    ).toBe(false)
  }
  vi.mocked(showCloudDiskFolderContent).mockRejectedValue(new TypeError('no view'))
  await card(shared).get('button').trigger('click')
  await flushPromises()
  expect(messageError).toHaveBeenCalledExactlyOnceWith('Failed to open folder')
})
