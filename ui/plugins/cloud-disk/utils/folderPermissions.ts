import type { CloudDiskFolderItem, CloudDiskPermissionForm, CloudDiskTeamAdmins } from '../types'

export const normalizePermissionIds = (ids: readonly string[] = []): string[] =>
  [...new Set(ids)].filter(Boolean).sort((one, other) => (one < other ? -1 : 1))

export const folderToPermissionForm = (folder: Partial<CloudDiskPermissionForm>): CloudDiskPermissionForm => ({
  readAll: folder.readAll !== false,
  readUserIds: normalizePermissionIds(folder.readUserIds),
  writeAll: folder.writeAll !== false,
  writeUserIds: normalizePermissionIds(folder.writeUserIds),
})

/** As it goes to the server: where a flag is true, its list means nothing. */
export const effectivePermissions = (form: CloudDiskPermissionForm): CloudDiskPermissionForm => ({
  readAll: form.readAll,
  readUserIds: form.readAll ? [] : form.readUserIds,
  writeAll: form.writeAll,
  writeUserIds: form.writeAll ? [] : form.writeUserIds,
})

export function isPermissionFormChanged(
  folder: Partial<CloudDiskPermissionForm>,
  form: CloudDiskPermissionForm,
): boolean {
  const [before, now] = [folder, form].map((one) => JSON.stringify(effectivePermissions(folderToPermissionForm(one))))
  return before !== now
}

/** The master of the department counts as well. */
export const isTeamAdmin = (admins: CloudDiskTeamAdmins | undefined, userId: string | undefined): boolean =>
  !!userId && !!admins && (admins.masterId === userId || !!admins.adminUserIds?.includes(userId))

interface Writer {
  userId?: string
  isAdmin: boolean
}

/** Whether somebody may change what lies in a folder of the team; its top is everybody's. */
export function canWriteFolder(
  folderId: string,
  folder: CloudDiskFolderItem | null | undefined,
  { userId, isAdmin }: Writer,
): boolean {
  if (!userId) return false
  if (!folderId || isAdmin) return true
  // Nobody can tell whose it is.
  if (!folder) return false
  return folder.ownerId === userId || folder.writeAll !== false || !!folder.writeUserIds?.includes(userId)
}
