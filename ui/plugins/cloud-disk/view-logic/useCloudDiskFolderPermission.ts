import { computed, ref, shallowRef } from 'vue'
import { signInSignal } from '@/api/session'
import { hasDepartment } from '@/config/sysConfig'
import { messageError, messageSuccess } from '@/constants/toasts'
import { hookTranslate } from '@/locales'
import { useUserStore } from '@/store/userStore'
import { useIsShown } from '@/view-logic/platform/useIsShown'
import { CloudDiskApi } from '../api/CloudDiskApi'
import { type CloudDiskFolderItem, type CloudDiskTeamAdmins, CloudDiskType } from '../types'
import { before } from '../utils/before'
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

/** Who may use a folder of the team, and what the user would like to change about it. */
export function useCloudDiskFolderPermission(initialFolder: CloudDiskFolderItem) {
  const userStore = useUserStore()
  const isShown = useIsShown()
  /** As the server has it. */
  const folder = shallowRef(initialFolder)
  const permissionForm = ref(folderToPermissionForm(initialFolder))
  const teamAdmins = shallowRef<CloudDiskTeamAdmins>()
  const savingPermission = ref(false)

  const { diskType, deptId = '' } = initialFolder
  const showTeamPermission = diskType === CloudDiskType.TEAM && hasDepartment(deptId)
  const canEditPermission = computed(() => {
    const id = userStore.user?.id
    return showTeamPermission && !!id && (folder.value.ownerId === id || isTeamAdmin(teamAdmins.value, id))
  })

  async function loadTeamAdmins(): Promise<void> {
    try {
      teamAdmins.value = await CloudDiskApi.getTeamAdmins()
    } catch (error) {
      console.warn('Team administrators not loaded:', error)
    }
  }
  if (showTeamPermission) void loadTeamAdmins()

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
        isWanted: isShown,
        take(ids) {
          permissionForm.value[`${right}UserIds`] = normalizePermissionIds(ids)
        },
      }),

    async handleSavePermission(): Promise<void> {
      if (savingPermission.value) return
      const signIn = signInSignal()
      savingPermission.value = true
      try {
        const form = effectivePermissions(permissionForm.value)
        folder.value = await before(signIn, CloudDiskApi.updateTeamFolderPermission(folder.value.id, form))
        messageSuccess(text('messages.updateSuccess'))
        void folderUpdated.trigger(folder.value)
      } catch (error) {
        if (signIn.aborted) return
        console.error('Rights of a folder not saved:', error)
        messageError(text('messages.updateFailed'))
      } finally {
        savingPermission.value = false
      }
    },
  }
}
