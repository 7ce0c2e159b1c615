/*
 * Connects a recycle bin page to the store that holds one state per disk type. A watcher loads the
 * bin at once and again whenever the disk or the team's department changes. Restoring, deleting
 * and emptying all pass through runAction, which asks first, then runs the store call and reports
 * the outcome. The disk type is a getter, so each action must fix its disk before it waits for the
 * user.
 */
import { computed, watch } from 'vue'
import { hasDepartment } from '@/config/sysConfig'
import { messageError, messageSuccess, messageWarning } from '@/constants/toasts'
import { hookTranslate } from '@/locales'
import { useUserStore } from '@/store/userStore'
import { askToConfirm } from '@/view-logic/platform/askToConfirm'
import { describeApiError } from '@/view-logic/platform/showApiErrorMessage'
import { CloudDiskApiError } from '../api/CloudDiskApiError'
import { NAME_CONFLICT, useCloudDiskRecycleStore } from '../store/cloudDiskRecycleStore'
import { CloudDiskType } from '../types'

interface Action {
  /** Translation keys of the question and of the success message. */
  question: 'restore' | 'delete' | 'empty'
  done: 'restoreSuccess' | 'deleteSuccess' | 'emptySuccess'
  /** The number of selected entries. */
  count: number
  /**
   * Resolves to the number of changed entries; undefined means that no success message is shown.
   */
  work: () => Promise<number | undefined>
}

const text = (key: string, values?: Record<string, unknown>): string =>
  hookTranslate(`plugins.cloudDisk.recycle.${key}`, values)

/** A name conflict is only a warning: the user can rename the other file. */
function handleActionError(error: unknown): void {
  console.error('Recycle bin not changed:', error)
  const isConflict = error instanceof CloudDiskApiError && error.code === NAME_CONFLICT
  // Both cases show the same described error; only the kind of toast differs.
  const say = isConflict ? messageWarning : messageError
  say(describeApiError(error, 'network.errors.requestFailed'))
}

export function useRecycleBin(diskType: () => CloudDiskType) {
  const store = useCloudDiskRecycleStore()
  const userStore = useUserStore()
  const state = computed(() => store.states[diskType()])
  // Stays undefined on a personal disk, so a change of department reloads nothing there.
  const deptId = computed(() => (diskType() === CloudDiskType.TEAM ? userStore.user?.deptId : undefined))
  /** Without a department there is no team disk. */
  const hasBin = computed(() => diskType() === CloudDiskType.PERSONAL || hasDepartment(deptId.value))

  function mayUse(): boolean {
    if (!hasBin.value) messageWarning(text('team.noDept'))
    return hasBin.value
  }
  const load = async (place?: { page?: number; size?: number }): Promise<void> => {
    // Without a bin this only warns and sends no request.
    if (mayUse()) await store.load(diskType(), place)
  }

  watch(
    [diskType, deptId],
    () => {
      // The table forgets its checkboxes when it unmounts, so entries selected earlier must not stay selected.
      store.updateSelection(diskType(), [])
      // Reads hasBin directly instead of calling mayUse, so merely opening a page without a
      // department shows no warning. A team bin starts again at page 1, since the page reached in
      // one department says nothing about another.
      if (!hasBin.value) store.reset(diskType())
      else void store.load(diskType(), diskType() === CloudDiskType.TEAM ? { page: 1 } : {})
    },
    { immediate: true },
  )

  async function runAction({ question, done, count, work }: Action): Promise<void> {
    const title = question === 'restore' ? text('dialog.title') : hookTranslate('common.dialog.deleteTitle')
    // Declining ends here, before any request.
    if (!(await askToConfirm({ text: text(`confirm.${question}`, { count }), title }))) return
    try {
      const changed = await work()
      // A result of 0 falls back to count. Emptying passes a count of 0, so its number can come
      // only from the store.
      if (changed !== undefined) messageSuccess(text(`messages.${done}`, { count: changed || count }))
    } catch (error) {
      handleActionError(error)
    }
  }

  return {
    state,
    hasBin,
    load,
    select: (entries: Parameters<typeof store.updateSelection>[1]) => store.updateSelection(diskType(), entries),
    async restoreSelected(): Promise<void> {
      // Taken before the question appears: an answer given after a switch of disk still applies to
      // the entries that were asked about.
      const [disk, entries] = [diskType(), state.value.selection]
      const work = () => store.restoreSelected(disk, entries)
      await runAction({ question: 'restore', done: 'restoreSuccess', count: entries.length, work })
    },
    async deleteSelectedPermanently(): Promise<void> {
      const [disk, entries] = [diskType(), state.value.selection]
      const work = () => store.deleteSelectedPermanently(disk, entries)
      await runAction({ question: 'delete', done: 'deleteSuccess', count: entries.length, work })
    },
    async emptyRecycle(): Promise<void> {
      // Fixed before the dialog for the same reason as in the other two actions.
      const disk = diskType()
      if (mayUse())
        await runAction({ question: 'empty', done: 'emptySuccess', count: 0, work: () => store.emptyRecycle(disk) })
    },
  }
}
