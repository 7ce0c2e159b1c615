import { FetchRequest } from '@/api/FetchRequest'
import type { OnProgress } from '@/api/fetchWithoutCache'
import { signInSignal } from '@/api/session'
import { path } from '@/utils/path'
import { serverTime } from '@/utils/serverClock'
import {
  type CloudDiskConfig,
  type CloudDiskFileItem,
  type CloudDiskFolderItem,
  type CloudDiskPermissionForm,
  type CloudDiskRecycleBatch,
  type CloudDiskRecyclePage,
  type CloudDiskShareContent,
  type CloudDiskTeamAdmins,
  CloudDiskType,
  type CloudDiskUsage,
} from '../types'
import { CloudDiskApiError } from './CloudDiskApiError'
import { validateFileForDisk } from './uploadCheck'

export type SortKey = 'time' | 'name'
export type SortDirection = 'desc' | 'asc'

export interface Sorting {
  sortBy?: SortKey
  sortDir?: SortDirection
}

interface UploadTerms {
  /** Aborts the upload, at sign-out at the latest. */
  signal: AbortSignal
  onProgress?: OnProgress
}

interface FolderShare {
  /** Users and groups; empty for a link that anyone may open. */
  targetUserIds: string[]
  expireTime: number
  allowEdit?: boolean
}

interface RecyclePageQuery {
  /** Counts from 1. */
  page?: number
  size?: number
  /** Only for the team's bin. */
  deptId?: string
}

/** The minimum length of a search keyword. */
export const MIN_KEYWORD_LENGTH = 2
const RECYCLE_PAGE_SIZE = 20

const isBlank = (text: string | undefined): boolean => !text?.trim()
const unique = (ids: readonly string[]): string[] => [...new Set(ids)]
const sorted = ({ sortBy = 'time', sortDir = 'desc' }: Sorting): string => path`sortBy=${sortBy}&sortDir=${sortDir}`
const positiveOr = (value: number | undefined, fallback: number): number =>
  value !== undefined && Number.isFinite(value) && value > 0 ? value : fallback
/** The server counts pages from 0. */
const normalizePage = (page?: number): number => positiveOr(page, 1) - 1
const normalizeSize = (size?: number): number => positiveOr(size, RECYCLE_PAGE_SIZE)

/** Requests to the cloud disk. Those that exist for both disks take the disk type first. */
export class CloudDiskApi {
  static url = '/tiq/plugin/cloudDisk'

  /** By session: the next sign-in may use another server. */
  private static configCache = new WeakMap<AbortSignal, Promise<CloudDiskConfig>>()

  static getDiskBasePath(diskType: CloudDiskType): string {
    return this.url + path`/${diskType}`
  }

  /** Requested once per session; a failed request is repeated. */
  static getConfig(): Promise<CloudDiskConfig> {
    const signIn = signInSignal()
    const known = this.configCache.get(signIn)
    if (known) return known
    const config = FetchRequest.get<CloudDiskConfig>(`${this.url}/config`, true)
    this.configCache.set(signIn, config)
    config.catch(() => this.configCache.delete(signIn))
    return config
  }

  static getFiles(diskType: CloudDiskType, { folderId, ...sorting }: Sorting & { folderId?: string } = {}) {
    const query = sorted(sorting) + (folderId ? path`&folderId=${folderId}` : '')
    return FetchRequest.get<CloudDiskFileItem[]>(`${this.getDiskBasePath(diskType)}/files?${query}`, true)
  }

  /** Searches the whole disk. */
  static searchFiles(diskType: CloudDiskType, { keyword, ...sorting }: Sorting & { keyword: string }) {
    return handleApiCall(() => {
      const query = `${path`keyword=${validateKeyword(keyword)}`}&${sorted(sorting)}`
      return FetchRequest.get<CloudDiskFileItem[]>(`${this.getDiskBasePath(diskType)}/search?${query}`, true)
    })
  }

  static getFolders(diskType: CloudDiskType, parentId = '') {
    const query = parentId && path`?parentId=${parentId}`
    return FetchRequest.get<CloudDiskFolderItem[]>(`${this.getDiskBasePath(diskType)}/folders${query}`, true)
  }

  static getDiskUsage(diskType: CloudDiskType) {
    return FetchRequest.get<CloudDiskUsage>(`${this.getDiskBasePath(diskType)}/usage`, true)
  }

  /** The path from the root down to the folder itself. */
  static getFolderFullPath(folderId: string) {
    return FetchRequest.get<CloudDiskFolderItem[]>(this.url + path`/folder/${folderId}/fullPath`, true)
  }

  static checkFolderIsEmpty(folderId: string) {
    return FetchRequest.get<boolean>(this.url + path`/folder/${folderId}/isEmpty`, true)
  }

  /** Whether the folder has a file or folder of that name. An empty id is the root. */
  static async checkEntryExists(diskType: CloudDiskType, name: string, folderId = ''): Promise<boolean> {
    const fileName = name.trim()
    if (!fileName) return false
    const query = new URLSearchParams({
      ...(folderId && { folderId }),
      fileName,
      ...(diskType === CloudDiskType.TEAM && { teamDisk: 'true' }),
    })
    return Boolean(await FetchRequest.get(`${this.url}/folder/entryExists?${query}`, true))
  }

  static validateUploadFile(file: File | undefined, diskType: CloudDiskType): Promise<void> {
    return validateFileForDisk(file, diskType, () => this.getConfig())
  }

  /** Check the file with `validateUploadFile` first. An empty folder id is the root. */
  static uploadFile(diskType: CloudDiskType, file: File, folderId: string, terms: UploadTerms) {
    const address = `${this.getDiskBasePath(diskType)}/upload`
    return FetchRequest.postForm<CloudDiskFileItem>(address, { file, ...(folderId && { folderId }) }, terms)
  }

  static createFolder(diskType: CloudDiskType, folder: { folderName: string; parentId: string }) {
    const address = `${this.getDiskBasePath(diskType)}/folder`
    return FetchRequest.post<CloudDiskFolderItem>(address, JSON.stringify(folder), true)
  }

  /** The server deletes only empty folders; returns whether it did. */
  static deleteFolder(diskType: CloudDiskType, folderId: string) {
    return FetchRequest.del<boolean>(this.getDiskBasePath(diskType) + path`/folder/${folderId}`, '', true)
  }

  /** Moves the file to the recycle bin. */
  static deleteFile(fileId: string) {
    return FetchRequest.del(this.url + path`/file/${fileId}`, '', true)
  }

  /** Returns the number of deleted files. */
  static batchDeleteFiles(fileIds: readonly string[]) {
    return FetchRequest.del<number>(`${this.url}/files`, JSON.stringify({ fileIds }), true)
  }

  static async updateTeamFolderPermission(folderId: string, form: Partial<CloudDiskPermissionForm> = {}) {
    if (isBlank(folderId)) throw CloudDiskApiError.of('folderIdRequired')
    const address = this.getDiskBasePath(CloudDiskType.TEAM) + path`/folder/${folderId}/permission`
    return FetchRequest.put<CloudDiskFolderItem>(address, JSON.stringify(form), true)
  }

  /** Returns the key that opens the folder for others. */
  static async createFolderShare(folderId: string, share: FolderShare): Promise<string> {
    if (isBlank(folderId)) throw CloudDiskApiError.of('folderIdRequired')
    if (!(share.expireTime > serverTime())) throw CloudDiskApiError.of('shareExpireInvalid')
    const body = {
      targetUserIds: unique(share.targetUserIds.map((id) => id.trim()).filter(Boolean)),
      expireTime: share.expireTime,
      allowEdit: share.allowEdit === true,
    }
    const key = await FetchRequest.post<string>(this.url + path`/folder/${folderId}/share`, JSON.stringify(body), true)
    if (!key) throw CloudDiskApiError.of('serviceUnavailable')
    return key
  }

  /** An empty id is the shared folder itself. */
  static getShareFolderContent(shareKey: string, folderId = '') {
    const query = folderId && path`?folderId=${folderId}`
    return FetchRequest.get<CloudDiskShareContent>(this.url + path`/share/${shareKey}` + query, true)
  }

  static getTeamAdmins() {
    return FetchRequest.get<CloudDiskTeamAdmins>(`${this.getDiskBasePath(CloudDiskType.TEAM)}/admins`, true)
  }

  static updateTeamAdmins(ids: readonly string[]) {
    const adminUserIds = unique(ids.filter((id) => !isBlank(id)))
    return FetchRequest.put(
      `${this.getDiskBasePath(CloudDiskType.TEAM)}/admins`,
      JSON.stringify({ adminUserIds }),
      true,
    )
  }

  static getRecycleItems(diskType: CloudDiskType, { page, size, deptId }: RecyclePageQuery = {}) {
    const query = new URLSearchParams({
      page: String(normalizePage(page)),
      size: String(normalizeSize(size)),
      ...ofTeam(diskType, deptId),
    })
    return FetchRequest.get<CloudDiskRecyclePage>(`${this.getDiskBasePath(diskType)}/recycle?${query}`, true)
  }

  /** Returns the number of restored entries. */
  static restoreRecycleEntries(diskType: CloudDiskType, batch: CloudDiskRecycleBatch) {
    const address = `${this.getDiskBasePath(diskType)}/recycle/restore`
    return FetchRequest.post<number>(address, JSON.stringify(batch), true)
  }

  /** Deletes permanently; returns the number of deleted entries. */
  static deleteRecycleEntries(diskType: CloudDiskType, batch: CloudDiskRecycleBatch) {
    const address = `${this.getDiskBasePath(diskType)}/recycle/permanent`
    return FetchRequest.del<number>(address, JSON.stringify(batch), true)
  }

  static emptyRecycleBin(diskType: CloudDiskType, deptId?: string) {
    const query = new URLSearchParams(ofTeam(diskType, deptId)).toString()
    const address = `${this.getDiskBasePath(diskType)}/recycle/empty${query && `?${query}`}`
    return FetchRequest.del<number>(address, '', true)
  }
}

const ofTeam = (diskType: CloudDiskType, deptId?: string): { deptId?: string } =>
  diskType === CloudDiskType.TEAM && deptId ? { deptId } : {}

/** Returns the trimmed keyword; throws if it is too short. */
function validateKeyword(keyword: string): string {
  const word = keyword.trim()
  if (!word) throw CloudDiskApiError.of('keywordEmpty')
  if (word.length < MIN_KEYWORD_LENGTH) throw CloudDiskApiError.of('keywordShort')
  return word
}

/** Turns any failure into an error whose message the user can read. */
async function handleApiCall<T>(call: () => Promise<T>): Promise<T> {
  try {
    return await call()
  } catch (error) {
    console.error('Cloud disk call failed:', error)
    throw error instanceof CloudDiskApiError ? error : CloudDiskApiError.of('serviceUnavailable')
  }
}
