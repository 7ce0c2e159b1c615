import { beforeEach, expect, test, vi } from 'vitest'
import { STORAGE_KEYS } from '@/constants/storageKeys'
import { CloudDiskType } from '@/plugins/cloud-disk/types'
import { downloadFolder } from '@/plugins/cloud-disk/view-logic/downloadFolder'
import { useMeetingCreation } from '@/plugins/meeting/view-logic/createMeeting'
import { useSolitaireForm } from '@/plugins/solitaire/view-logic/useSolitaireForm'
import { rescueMails } from '@/plugins/tiqmail/store/rescueMails'
import { saveAnnouncement } from '@/store/services/groupAnnouncement'
import { saveGroupChanges } from '@/store/services/groupSettings'
import { useUserStore } from '@/store/userStore'
import type { User } from '@/types'
import { StorageService } from '@/utils/storage'
import type { IWindowControl } from '@/view-logic/platform/windowControl'
import { AuthApi } from './AuthApi'
import { WsApi } from './WsApi'

const frames = vi.spyOn(WsApi.prototype, 'send')

function signIn(id: string): void {
  AuthApi.setToken(id)
  useUserStore().setUser({ id, name: id })
}

beforeEach(() => {
  localStorage.clear()
  vi.spyOn(console, 'error').mockReturnValue()
  vi.spyOn(console, 'warn').mockReturnValue()
  signIn('ann')
})

function rescueTwoMails(): Promise<void> {
  const mail = { id: '', content: '', senderId: 'ann', receiverIds: [], copyIds: [], attachments: [] }
  for (const subject of ['First', 'Second'])
    StorageService.writeJson('local', `${STORAGE_KEYS.preferences.unsavedMailPrefix}:ann:${subject}`, {
      ...mail,
      subject,
    })
  return rescueMails()
}

function startSignUpList(): Promise<void> {
  const { form, confirm } = useSolitaireForm({ chatId: 'team', onDone: vi.fn() })
  form.title = 'Lunch?'
  for (const row of form.items) row.content = 'a'
  return confirm()
}

const carl = { id: 'carl', name: 'Carl' } as User
const lunch = { name: 'Lunch', mode: 'discussion', startTime: 1, endTime: 2 } as const
const docs = { id: 'f', folderName: 'Docs' } as Parameters<typeof downloadFolder>[0]
const desktop = { isWeb: false, saveFileToLocal: vi.fn(), createFolderIndexes: vi.fn() } as unknown as IWindowControl

const nextUser = (): Promise<void> => vi.waitFor(() => expect(AuthApi.getToken()).toBe('bob'))

/** An empty list or a group is enough for every case. */
const answer = (address: string): unknown =>
  /(groups|users|waitCheckList|files\?.*|folders\?.*|fullPath)$/.test(address) ? [] : { id: 'team', name: 'Team' }

test.each<[string, () => Promise<unknown>]>([
  ['unsaved mails', rescueTwoMails],
  ['a group setting', () => saveGroupChanges('team', { prohibition: '1' })],
  ['an announcement', () => saveAnnouncement('team', 'Hello')],
  ['the invitations to a meeting', () => useMeetingCreation('friend', '').create(lunch, [carl])],
  ['a sign-up list', startSignUpList],
  ['a folder download', () => downloadFolder(docs, CloudDiskType.PERSONAL, desktop)],
])('a sign-out during any request for %s leaves nothing to the next user', async (_what, work) => {
  // Signs out during the first request, then during the second, and so on until the work makes no more requests.
  for (let last = 1; ; last += 1) {
    signIn('ann')
    let requests = 0
    /** Whose requests and frames the server gets. */
    const senders = new Set<string | null>()
    frames.mockImplementation(() => !!senders.add(AuthApi.getToken()))
    vi.stubGlobal('fetch', async (address: string, { headers, signal }: RequestInit) => {
      signal?.throwIfAborted()
      requests += 1
      senders.add(new Headers(headers).get('sa-token'))
      if (requests === last) {
        await Promise.resolve()
        AuthApi.resetSessionState()
        setTimeout(signIn, 0, 'bob')
        signal?.throwIfAborted()
        await nextUser()
      }
      return Response.json({ code: 200, data: answer(address) })
    })
    await work().catch(() => {})
    if (requests < last) break
    await nextUser()
    expect([...senders]).toEqual(['ann'])
    expect(document.querySelector('.el-message--error')).toBeNull()
  }
})
