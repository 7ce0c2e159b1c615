/*
 * Pins down who may change a team folder's content and when an edited permission form differs from
 * the saved record. Folders are built from one default record in which single rights are
 * overridden, so each case shows only what matters to it.
 */
import { expect, test } from 'vitest'
import type { CloudDiskFolderItem } from '../types'
import {
  canWriteFolder,
  effectivePermissions,
  folderToPermissionForm,
  isPermissionFormChanged,
} from './folderPermissions'

const folder = (rights: Partial<CloudDiskFolderItem> = {}) =>
  ({
    id: 'f',
    ownerId: 'owner',
    writeAll: false,
    writeUserIds: ['writer'],
    readUserIds: ['reader'],
    ...rights,
  }) as CloudDiskFolderItem

test.each([
  ['owner', folder(), true],
  ['writer', folder(), true],
  ['reader', folder(), false],
  ['reader', folder({ writeAll: undefined }), true],
  ['reader', folder({ writeUserIds: undefined }), false],
  // A linked folder whose record could not be loaded.
  ['owner', undefined, false],
  ['', folder({ writeAll: true }), false],
])('whether %j may write: case %#', (userId, open, mayWrite) => {
  expect(canWriteFolder('f', open, { userId, isAdmin: false })).toBe(mayWrite)
  // Administrators pass even without a loaded record, but an empty user ID is refused before their
  // role is looked at.
  expect(canWriteFolder('f', open, { userId, isAdmin: true })).toBe(userId !== '')
  expect(canWriteFolder('', undefined, { userId, isAdmin: false })).toBe(userId !== '')
})

test('a permission form has changed only if other users have the permission, not by order', () => {
  const before = folder({ readAll: false, readUserIds: ['9', '10', '', '9'] })
  const form = folderToPermissionForm(before)
  // IDs are sorted as text, so "10" precedes "9"; the duplicate and the empty ID are dropped.
  expect(form.readUserIds).toEqual(['10', '9'])
  expect(isPermissionFormChanged(before, form)).toBe(false)
  expect(isPermissionFormChanged(before, { ...form, readUserIds: ['10'] })).toBe(true)
  const openToAll = { ...form, readAll: true }
  expect(isPermissionFormChanged(before, openToAll)).toBe(true)
  expect(effectivePermissions(openToAll).readUserIds).toEqual([])
  // An undefined `readAll` counts as true. Both sides then lose their reader lists, and the extra
  // "7" makes no difference.
  expect(isPermissionFormChanged({ ...before, readAll: undefined }, { ...openToAll, readUserIds: ['7'] })).toBe(false)
})
