/** The texts stand in the addresses of the server's calls and in the `diskType` of its records. */
export const CloudDiskType = { PERSONAL: 'personal', TEAM: 'team' } as const
export type CloudDiskType = (typeof CloudDiskType)[keyof typeof CloudDiskType]

/** Milliseconds or a date text. */
type Moment = number | string

export interface CloudDiskFileItem {
  id: string
  fileName: string
  fileSize: number
  /** The extension, without its dot. */
  fileType: string
  fileUrl: string
  ownerId: string
  /** None for a file at the top of its disk. */
  folderId?: string
  createTime: Moment
  diskType: CloudDiskType
}

/** Who of the department may use a team folder. The lists count where a flag is false. */
export interface CloudDiskPermissionForm {
  readAll: boolean
  readUserIds: string[]
  /** Whoever may write may read as well. */
  writeAll: boolean
  writeUserIds: string[]
}

/** A flag of its rights that is absent counts as true. */
export interface CloudDiskFolderItem extends Partial<CloudDiskPermissionForm> {
  id: string
  folderName: string
  ownerId: string
  createTime: Moment
  diskType: CloudDiskType
  deptId?: string
}

/** A folder on the way from the top of its disk. */
export interface CloudDiskBreadcrumbItem {
  id: string
  name: string
}

/** Sizes in MB; 0 is no limit. */
export interface CloudDiskConfig {
  enabled: boolean
  maxFileSize?: number
  personalStorageLimit?: number
  teamStorageLimit?: number
  allowedFileTypes?: string
}

/** The server writes the texts. */
export interface CloudDiskUsage {
  usagePercentage: number
  usedSpaceFormatted: string
  totalSpaceFormatted: string
}

export interface CloudDiskShareContent {
  /** No longer, when the share has ended. */
  valid: boolean
  folders?: CloudDiskFolderItem[]
  files?: CloudDiskFileItem[]
  allowEdit?: boolean
  expireTime?: Moment
  currentFolderName?: string
}

export interface CloudDiskRecycleEntry {
  id: string
  entryType: 'FILE' | 'FOLDER'
  name: string
  /** Empty at the top of the disk. */
  folderPath?: string
  fileSize?: number
  deleteUserName?: string
  deleteTime?: Moment
  /** Where a folder returns to. */
  parentId?: string
  /** Where a file returns to. */
  folderId?: string
}

export interface CloudDiskRecyclePage {
  content?: CloudDiskRecycleEntry[]
  /** From 0. */
  number?: number
  size?: number
  totalElements?: number
}

export interface CloudDiskRecycleBatch {
  fileIds?: string[]
  folderIds?: string[]
  deptId?: string
}

export interface CloudDiskTeamAdmins {
  /** The master of the department. */
  masterId?: string
  adminUserIds?: string[]
}

/** The message that a folder travels in. */
export const CloudDiskMessageType = { FOLDER: 'cloud_disk_folder' } as const

/** What such a message carries. */
export interface CloudDiskFolder {
  id: string
  name: string
  /** Whoever has shared it, who need not be its owner. */
  creatorId: string
  creatorName: string
  createTime: Moment
  /** Those in the folder itself. */
  fileCount: number
  diskType: CloudDiskType
  fileList: []
  folderList: []
  /** Opens the folder for others; without it they need rights of their own. */
  shareKey?: string
  allowEdit?: boolean
  expireTime?: number
}
