import { computed, ref, shallowRef } from 'vue'
import { hasDepartment } from '@/config/sysConfig'
import { messageError, messageSuccess } from '@/constants/toasts'
import { hookTranslate } from '@/locales'
import { useUserStore } from '@/store/userStore'
import { createLatestGuard } from '@/utils/async'
import { CloudDiskApi } from '../api/CloudDiskApi'
import { type CloudDiskFolderItem, CloudDiskType } from '../types'
import {
  effectivePermissions,
  folderToPermissionForm,
  isPermissionFormChanged,
  isTeamAdmin,
  normalizePermissionIds,
} from '../utils/folderPermissions'
import { addMembers } from './addMembers'
import { folderUpdated } from './folderUpdated'

const text = (key: string): string => hookTranslate(`plugins.cloudDisk.properties.${key}`)

/** Loads and saves the permissions of a team folder. */
export function useCloudDiskFolderPermission(initialFolder: CloudDiskFolderItem) {
  const userStore = useUserStore()
  const guard = createLatestGuard()
  /** The saved folder. */
  const folder = shallowRef(initialFolder)
  const permissionForm = ref(folderToPermissionForm(initialFolder))
  const isAdmin = ref(false)
  /** Editing starts only with the latest permissions: the folder list may be older than another user's change. */
  const isLoaded = ref(false)
  const savingPermission = ref(false)

  const { id: folderId, diskType, deptId = '' } = initialFolder
  const showTeamPermission = diskType === CloudDiskType.TEAM && hasDepartment(deptId)
  const canEditPermission = computed(
    () => isLoaded.value && (isAdmin.value || folder.value.ownerId === userStore.user?.id),
  )

  async function loadRights(): Promise<void> {
    const [admins, path] = await Promise.allSettled([
      CloudDiskApi.getTeamAdmins(),
      CloudDiskApi.getFolderFullPath(folderId),
    ])
    for (const response of [admins, path]) {
      if (response.status === 'rejected') console.warn('Rights of a folder not loaded:', response.reason)
    }
    const { user } = userStore
    // `getTeamAdmins` returns those of the user's own department.
    isAdmin.value = admins.status === 'fulfilled' && user?.deptId === deptId && isTeamAdmin(admins.value, user.id)
    const latest = path.status === 'fulfilled' ? path.value.at(-1) : undefined
    if (latest?.id === folderId) {
      folder.value = latest
      permissionForm.value = folderToPermissionForm(latest)
    }
    isLoaded.value = true
  }
  if (showTeamPermission) void loadRights()

  return {
    folder,
    permissionForm,
    showTeamPermission,
    canEditPermission,
    savingPermission,
    canSubmitPermission: computed(
      () =>
        canEditPermission.value &&
        !savingPermission.value &&
        isPermissionFormChanged(folder.value, permissionForm.value),
    ),

    selectMembers: (right: 'read' | 'write') =>
      addMembers({
        deptId,
        title: text(`selector.${right}Title`),
        ids: permissionForm.value[`${right}UserIds`],
        isCurrent: guard.start(),
        take(ids) {
          permissionForm.value[`${right}UserIds`] = normalizePermissionIds(ids)
        },
      }),

    async handleSavePermission(): Promise<void> {
      if (savingPermission.value) return
      savingPermission.value = true
      try {
        const form = effectivePermissions(permissionForm.value)
        folder.value = await CloudDiskApi.updateTeamFolderPermission(folder.value.id, form)
        // Show what the server stored, unless the user has edited the form since.
        if (!isPermissionFormChanged(form, permissionForm.value)) {
          permissionForm.value = folderToPermissionForm(folder.value)
        }
        messageSuccess(text('messages.updateSuccess'))
        void folderUpdated.trigger(folder.value)
      } catch (error) {
        console.error('Rights of a folder not saved:', error)
        messageError(text('messages.updateFailed'))
      } finally {
        savingPermission.value = false
      }
    },
  }
}
