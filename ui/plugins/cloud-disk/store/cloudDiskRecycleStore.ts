import { defineStore } from 'pinia'
import { shallowReactive } from 'vue'
import { extractApiError } from '@/api/TiqApiError'
import { hasDepartment } from '@/config/sysConfig'
import { hookTranslate } from '@/locales'
import { useUserStore } from '@/store/userStore'
import { createLatestGuard } from '@/utils/async'
import { stripBidiOverrides } from '@/utils/readingOrder'
import { describeApiError } from '@/view-logic/platform/showApiErrorMessage'
import { CloudDiskApi } from '../api/CloudDiskApi'
import { CloudDiskApiError } from '../api/CloudDiskApiError'
import { type CloudDiskRecycleBatch, type CloudDiskRecycleEntry, CloudDiskType } from '../types'
import { onSessionEnd } from './sessionEnd'

export const NAME_CONFLICT = 'NAME_CONFLICT'

const createRecyclePanelState = () =>
  shallowReactive({
    /** The current page, counted from 1. */
    page: 1,
    size: 20,
    total: 0,
    list: [] as readonly CloudDiskRecycleEntry[],
    selection: [] as readonly CloudDiskRecycleEntry[],
    loading: false,
    actionLoading: false,
    noPermission: false,
    /** The reason why the last load failed. */
    lastError: '',
    guard: createLatestGuard(),
  })
export type RecyclePanelState = ReturnType<typeof createRecyclePanelState>

/** Some servers send code 403, others only a message. */
const isForbiddenMessage = (error: unknown, message: string): boolean =>
  extractApiError(error)?.code === 403 || /403|forbidden|权限/i.test(message)

const departmentOf = (diskType: CloudDiskType): string | undefined => {
  const { deptId } = useUserStore().user ?? {}
  return diskType === CloudDiskType.TEAM && hasDepartment(deptId) ? deptId : undefined
}

/** Removes duplicates. */
const sanitizeSelection = (entries: readonly CloudDiskRecycleEntry[]): CloudDiskRecycleEntry[] => [
  ...new Map(entries.map((entry) => [entry.id, entry])).values(),
]

function resolveBatchPayload(
  diskType: CloudDiskType,
  entries: readonly CloudDiskRecycleEntry[],
): CloudDiskRecycleBatch {
  const idsOf = (type: CloudDiskRecycleEntry['entryType']): string[] =>
    entries.filter(({ entryType }) => entryType === type).map(({ id }) => id)
  const [fileIds, folderIds, deptId] = [idsOf('FILE'), idsOf('FOLDER'), departmentOf(diskType)]
  return { ...(fileIds.length && { fileIds }), ...(folderIds.length && { folderIds }), ...(deptId && { deptId }) }
}

/** The folder that a restored entry returns to; empty for the root. */
const resolveTargetFolderId = ({ entryType, parentId, folderId }: CloudDiskRecycleEntry): string =>
  (entryType === 'FOLDER' ? (parentId ?? folderId) : folderId) ?? ''

/** Throws if the target folder of an entry has that name already, or gets it from another entry of the batch. */
async function ensureNoNameConflicts(
  diskType: CloudDiskType,
  entries: readonly CloudDiskRecycleEntry[],
): Promise<void> {
  const taken = new Set<string>()
  for (const entry of entries) {
    if (!entry.name) continue
    const target = resolveTargetFolderId(entry)
    const place = `${target}/${entry.name}`
    if (taken.has(place) || (await CloudDiskApi.checkEntryExists(diskType, entry.name, target))) {
      const type = hookTranslate(`plugins.cloudDisk.recycle.entryType.${entry.entryType.toLowerCase()}`)
      const values = { type, name: stripBidiOverrides(entry.name) }
      throw new CloudDiskApiError(
        hookTranslate('plugins.cloudDisk.recycle.messages.nameConflict', values),
        NAME_CONFLICT,
      )
    }
    taken.add(place)
  }
}

/** The recycle bins of both disks. */
export const useCloudDiskRecycleStore = defineStore('cloudDiskRecycle', () => {
  const states = shallowReactive({ personal: createRecyclePanelState(), team: createRecyclePanelState() })

  /** Pending responses still change the previous state object, which nothing shows. */
  function reset(diskType: CloudDiskType): void {
    states[diskType] = createRecyclePanelState()
  }

  async function load(diskType: CloudDiskType, { page, size }: { page?: number; size?: number } = {}): Promise<void> {
    const state = states[diskType]
    state.guard.cancel()
    const isCurrent = state.guard.start()
    const query = { page: page ?? state.page, size: size ?? state.size }
    Object.assign(state, { loading: true, lastError: '', noPermission: false })
    try {
      const response = await CloudDiskApi.getRecycleItems(diskType, { ...query, deptId: departmentOf(diskType) })
      if (!isCurrent()) return
      const { content, number = 0, size: pageSize = query.size, totalElements = 0 } = response
      const list = content ?? []
      Object.assign(state, { list, selection: [], page: number + 1, size: pageSize, total: totalElements })
      const lastPage = Math.max(1, Math.ceil(totalElements / pageSize))
      if (!list.length && state.page > lastPage && states[diskType] === state) await load(diskType, { page: lastPage })
      state.loading = false
    } catch (error) {
      console.error('Recycle bin not loaded:', error)
      if (!isCurrent()) return
      const lastError = describeApiError(error, 'network.errors.requestFailed')
      const noPermission = isForbiddenMessage(error, lastError)
      Object.assign(state, {
        loading: false,
        lastError,
        noPermission,
        ...(noPermission && { list: [], selection: [], total: 0 }),
      })
    }
  }

  /**
   * Runs one action at a time, then reloads the bin. Returns the number of changed entries, or undefined if another action
   * runs or the bin was reset.
   */
  async function runAction(
    diskType: CloudDiskType,
    work: () => Promise<number>,
    page?: number,
  ): Promise<number | undefined> {
    const state = states[diskType]
    if (state.actionLoading) return undefined
    state.actionLoading = true
    try {
      const count = await work()
      if (states[diskType] !== state) return undefined
      await load(diskType, { page })
      return count || 0
    } finally {
      state.actionLoading = false
    }
  }

  function resetState(): void {
    reset(CloudDiskType.PERSONAL)
    reset(CloudDiskType.TEAM)
  }
  onSessionEnd(resetState)

  return {
    states,
    load,
    reset,
    resetState,
    updateSelection(diskType: CloudDiskType, entries: readonly CloudDiskRecycleEntry[]): void {
      states[diskType].selection = sanitizeSelection(entries)
    },
    restoreSelected: (diskType: CloudDiskType, entries: readonly CloudDiskRecycleEntry[]) =>
      runAction(diskType, async () => {
        await ensureNoNameConflicts(diskType, entries)
        return CloudDiskApi.restoreRecycleEntries(diskType, resolveBatchPayload(diskType, entries))
      }),
    deleteSelectedPermanently: (diskType: CloudDiskType, entries: readonly CloudDiskRecycleEntry[]) =>
      runAction(diskType, () => CloudDiskApi.deleteRecycleEntries(diskType, resolveBatchPayload(diskType, entries))),
    emptyRecycle: (diskType: CloudDiskType) =>
      runAction(diskType, () => CloudDiskApi.emptyRecycleBin(diskType, departmentOf(diskType)), 1),
  }
})
