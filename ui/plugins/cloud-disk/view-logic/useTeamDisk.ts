/*
 * Assembles the page of a department's disk from the shared browsing logic, the permissions of the
 * user and the dialog for picking administrators. The loaded administrators are the shared state:
 * they decide who counts as head of the department, feed the write check for the open folder and
 * preselect the dialog. Saving in the dialog loads them again, which updates all of these.
 */
import { computed, onMounted, shallowRef } from 'vue'
import { messageError, messageSuccess } from '@/constants/toasts'
import { hookTranslate } from '@/locales'
import { useUserStore } from '@/store/userStore'
import { createLatestGuard } from '@/utils/async'
import { CloudDiskApi } from '../api/CloudDiskApi'
import type { CloudDiskTeamAdmins } from '../types'
import { canWriteFolder, isTeamAdmin, normalizePermissionIds } from '../utils/folderPermissions'
import { addMembers } from './addMembers'
import { useCloudDiskBrowse } from './useCloudDiskBrowse'
import { useCloudDiskPage } from './useCloudDiskPage'
import { useLinkedFolderId } from './useLinkedFolderId'

const text = (key: string): string => hookTranslate(`plugins.cloudDisk.teamDisk.${key}`)

/** The administrators of the department's disk, and whether the user may change the open folder. */
function useTeamDiskPermissions({
  currentFolderId,
  currentFolder,
}: Pick<ReturnType<typeof useCloudDiskBrowse>, 'currentFolderId' | 'currentFolder'>) {
  const userStore = useUserStore()
  /** Undefined until loaded. */
  const teamAdmins = shallowRef<CloudDiskTeamAdmins>()

  return {
    teamAdmins,
    isDeptMaster: computed(() => !!userStore.user && teamAdmins.value?.masterId === userStore.user.id),
    canWriteCurrentFolder: computed(() => {
      // The user, the administrators and the folder are all read inside the computed, so a change
      // to any of them re-evaluates the right to write.
      const userId = userStore.user?.id
      const isAdmin = isTeamAdmin(teamAdmins.value, userId)
      return canWriteFolder(currentFolderId.value, currentFolder.value, { userId, isAdmin })
    }),
    async loadTeamAdminsInfo(): Promise<void> {
      try {
        teamAdmins.value = await CloudDiskApi.getTeamAdmins()
      } catch (error) {
        console.error('Team administrators not loaded:', error)
        // Drops administrators loaded earlier, so rights based on an old answer do not outlast a
        // failed reload.
        teamAdmins.value = undefined
      }
    },
  }
}

/** Lets the head of the department pick the administrators. */
function useTeamDiskAdmin({
  teamAdmins,
  loadTeamAdminsInfo,
}: Pick<ReturnType<typeof useTeamDiskPermissions>, 'teamAdmins' | 'loadTeamAdminsInfo'>) {
  const userStore = useUserStore()
  const guard = createLatestGuard()

  async function save(ids: string[]): Promise<void> {
    try {
      await CloudDiskApi.updateTeamAdmins(ids)
    } catch (error) {
      messageError(text('messages.adminUpdateFailed'))
      // Thrown again after the toast, so that the caller of take also learns that nothing was
      // saved.
      throw error
    }
    messageSuccess(text('messages.adminUpdated'))
    // Not awaited: the save is already complete, and the reload handles its own errors.
    void loadTeamAdminsInfo()
  }

  return {
    // The department and the preselected ids are read at each opening, so the dialog starts from
    // the latest loaded administrators. Each opening also starts the guard anew, which lets
    // isCurrent tell it from a later one.
    openAdminDialog: () =>
      addMembers({
        deptId: userStore.user?.deptId ?? '',
        title: text('adminDialog.title'),
        confirmText: hookTranslate('common.actions.save'),
        ids: normalizePermissionIds(teamAdmins.value?.adminUserIds),
        isCurrent: guard.start(),
        take: save,
      }),
  }
}

/** The page of the department's disk. Its address may name a folder. */
export function useTeamDisk() {
  const browse = useCloudDiskBrowse({ kind: 'team', initialFolderId: useLinkedFolderId() })
  // What remains in permissions is teamAdmins and its loader. The dialog must get this same pair,
  // or its reload would not reach the computed rights.
  const { canWriteCurrentFolder, isDeptMaster, ...permissions } = useTeamDiskPermissions(browse)
  const { openAdminDialog } = useTeamDiskAdmin(permissions)
  // Both loads start together. The administrators' load catches its own failure, so it cannot make
  // this promise reject.
  onMounted(() => Promise.all([permissions.loadTeamAdminsInfo(), browse.loadData()]))

  return { disk: useCloudDiskPage({ kind: 'team', browse, canWriteCurrentFolder }), isDeptMaster, openAdminDialog }
}
