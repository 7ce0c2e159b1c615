import type { CloudDiskFolderItem, CloudDiskPermissionForm, CloudDiskTeamAdmins } from '../types'

export const normalizePermissionIds = (ids: readonly string[] = []): string[] =>
  [...new Set(ids)].filter(Boolean).sort((one, other) => (one < other ? -1 : 1))

export const folderToPermissionForm = (folder: Partial<CloudDiskPermissionForm>): CloudDiskPermissionForm => ({
  readAll: folder.readAll !== false,
  readUserIds: normalizePermissionIds(folder.readUserIds),
  writeAll: folder.writeAll !== false,
  writeUserIds: normalizePermissionIds(folder.writeUserIds),
})

/** The form as the server gets it: without the list of a permission that all members have. */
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
  const [saved, edited] = [folder, form].map((one) => JSON.stringify(effectivePermissions(folderToPermissionForm(one))))
  return saved !== edited
}

/** The head of the department counts as an administrator. */
export const isTeamAdmin = (admins: CloudDiskTeamAdmins | undefined, userId: string | undefined): boolean =>
  !!userId && !!admins && (admins.masterId === userId || !!admins.adminUserIds?.includes(userId))

interface Writer {
  userId?: string
  isAdmin: boolean
}

/** Whether the user may change the content of a team folder. All members may change the root. */
export function canWriteFolder(
  folderId: string,
  folder: CloudDiskFolderItem | null | undefined,
  { userId, isAdmin }: Writer,
): boolean {
  if (!userId) return false
  if (!folderId || isAdmin) return true
  // The record and its permissions are unknown.
  if (!folder) return false
  return folder.ownerId === userId || folder.writeAll !== false || !!folder.writeUserIds?.includes(userId)
}
