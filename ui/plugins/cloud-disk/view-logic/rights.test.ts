/*
 * Tests who may edit the permissions of a team folder and what the permission form keeps, sends
 * and announces. The composable runs in an effect scope instead of a component, so a test can end
 * it at a chosen moment. The requests are spied on; by default the one for the folder's current
 * record fails, which leaves the form with the record from the list. Toasts and the picker are
 * mocked, and a test plays the user by calling the picker's onConfirm.
 */
import { flushPromises } from '@vue/test-utils'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { effectScope } from 'vue'
import { UserApi } from '@/api/UserApi'
import { openUserPicker } from '@/components/picker/openUserPicker'
import { messageError, messageSuccess } from '@/constants/toasts'
import { updateI18nLocale } from '@/locales'
import { useUserStore } from '@/store/userStore'
import type { User, UserSelectItem } from '@/types'
import { CloudDiskApi } from '../api/CloudDiskApi'
import { type CloudDiskFolderItem, CloudDiskType } from '../types'
import { folderUpdated } from './folderUpdated'
import { useCloudDiskFolderPermission } from './useCloudDiskFolderPermission'

vi.mock('@/constants/toasts')
vi.mock('@/components/picker/openUserPicker')

/**
 * The ids '10' to '34'. The 21st is '30', and '12' is the one that fails to load below.
 */
const members = Array.from({ length: 25 }, (_, number) => String(number + 10))
const salaries = {
  id: 'f',
  folderName: 'Salaries',
  ownerId: 'me',
  diskType: CloudDiskType.TEAM,
  deptId: '111',
  readAll: false,
  readUserIds: members,
} as CloudDiskFolderItem

/**
 * Replaced before each test, since a stopped scope cannot run anything again.
 */
let scope = effectScope()
const open = (folder = salaries) =>
  scope.run(() => useCloudDiskFolderPermission(folder)) as ReturnType<typeof useCloudDiskFolderPermission>
beforeEach(() => {
  scope = effectScope()
  updateI18nLocale('en-US')
  useUserStore().setUser({ id: 'me', name: 'Emma', deptId: '111' })
  vi.spyOn(console, 'warn').mockReturnValue()
  vi.spyOn(console, 'error').mockReturnValue()
  vi.spyOn(CloudDiskApi, 'getFolderFullPath').mockRejectedValue('down')
  vi.spyOn(CloudDiskApi, 'getTeamAdmins').mockResolvedValue({ masterId: 'boss', adminUserIds: ['admin'] })
})
afterEach(() => {
  scope.stop()
  vi.clearAllMocks()
})

test('adding members keeps all others, also the 21st and one who cannot be loaded', async () => {
  vi.spyOn(UserApi, 'getUser').mockImplementation(async (id) => {
    if (id === '12') throw new Error('gone')
    return { id, name: `User ${id}` } as User
  })
  const { selectMembers, permissionForm } = open()
  void selectMembers('read')
  // Two clicks open one picker.
  await selectMembers('read')
  await flushPromises()
  expect(openUserPicker).toHaveBeenCalledOnce()
  const [options] = vi.mocked(openUserPicker).mock.lastCall ?? []
  expect(options).toMatchObject({ bisId: '111', maxUsers: 25, title: 'Select readable members' })
  // The order is kept, and '12' is still in the list although its request failed. Were it missing,
  // confirming the picker would silently take that member's right away.
  expect(options?.initialUsers?.map(({ id }) => id)).toEqual(members)
  options?.onConfirm([...members, '99'].map((id) => ({ id }) as UserSelectItem))
  expect(permissionForm.value.readUserIds).toEqual([...members, '99'])
  expect(permissionForm.value.writeUserIds).toEqual([])
})

// The owner, the master and an admin may edit; '11' may only read. The admin list is the same in
// each case, so the refusal for department '112' comes from the user's own department '111'. The
// text 'null' counts as no department, even for the owner.
test.each([
  ['me', salaries, true],
  ['boss', salaries, true],
  ['admin', salaries, true],
  ['11', salaries, false],
  ['admin', { ...salaries, deptId: '112' }, false],
  ['me', { ...salaries, deptId: 'null' }, false],
  ['me', { ...salaries, diskType: CloudDiskType.PERSONAL }, false],
])('%s may edit permissions: case %#', async (id, folder, mayEdit) => {
  useUserStore().setUser({ id, name: id, deptId: '111' })
  const { canEditPermission } = open(folder)
  await flushPromises()
  expect(canEditPermission.value).toBe(mayEdit)
})

test('keeps permissions that another user saved since the folder was listed', async () => {
  vi.mocked(CloudDiskApi.getFolderFullPath).mockResolvedValue([{ ...salaries, readUserIds: ['10', '77'] }])
  const { permissionForm, canEditPermission } = open()
  // Even the owner has to wait for the responses, so nobody edits a record that is about to be
  // replaced.
  expect(canEditPermission.value).toBe(false)
  await flushPromises()
  expect(permissionForm.value.readUserIds).toEqual(['10', '77'])
})

test('updates the page after the dialog was closed, and keeps refused changes in the dialog', async () => {
  const heard = vi.fn()
  // Registered in the outer scope, so the listener outlives the dialog's scope, which is stopped
  // while the save is under way.
  scope.run(() => folderUpdated.on(heard))
  const dialog = effectScope()
  const { permissionForm, handleSavePermission, canSubmitPermission } = dialog.run(() =>
    useCloudDiskFolderPermission(salaries),
  ) as ReturnType<typeof open>
  const save = vi.spyOn(CloudDiskApi, 'updateTeamFolderPermission').mockRejectedValueOnce('refused')
  await flushPromises()
  permissionForm.value.readAll = true
  await handleSavePermission()
  expect(messageError).toHaveBeenCalledOnce()
  expect([permissionForm.value.readAll, canSubmitPermission.value]).toEqual([true, true])

  const saved = { ...salaries, readAll: true, readUserIds: [] }
  save.mockResolvedValueOnce(saved)
  const saving = handleSavePermission()
  dialog.stop()
  await saving
  // With readAll set, the 25 listed readers are not sent. The folder has no writeAll, which counts
  // as true.
  expect(save.mock.lastCall).toEqual(['f', { readAll: true, readUserIds: [], writeAll: true, writeUserIds: [] }])
  expect(heard).toHaveBeenCalledExactlyOnceWith(saved)
  // The latest record on the server.
  expect([permissionForm.value.readUserIds, canSubmitPermission.value]).toEqual([[], false])
  expect(messageSuccess).toHaveBeenCalledOnce()
})
