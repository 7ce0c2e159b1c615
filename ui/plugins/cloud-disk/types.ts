/** The values are part of the server's paths and of the `diskType` of its records. */
export const CloudDiskType = { PERSONAL: 'personal', TEAM: 'team' } as const
export type CloudDiskType = (typeof CloudDiskType)[keyof typeof CloudDiskType]

/** Milliseconds since 1970, or a date string. */
type Moment = number | string

export interface CloudDiskFileItem {
  id: string
  fileName: string
  fileSize: number
  /** The extension without the dot. */
  fileType: string
  fileUrl: string
  ownerId: string
  /** Absent for a file in the root of the disk. */
  folderId?: string
  createTime: Moment
  diskType: CloudDiskType
}

/** Who in the department may read and change a team folder: all members, or only those in the list. */
export interface CloudDiskPermissionForm {
  readAll: boolean
  readUserIds: string[]
  /** Users who may write may also read. */
  writeAll: boolean
  writeUserIds: string[]
}

/** An absent `readAll` or `writeAll` means true. */
export interface CloudDiskFolderItem extends Partial<CloudDiskPermissionForm> {
  id: string
  folderName: string
  ownerId: string
  createTime: Moment
  diskType: CloudDiskType
  deptId?: string
}

/** One folder of a path. */
export interface CloudDiskBreadcrumbItem {
  id: string
  name: string
}

/** Sizes are in MB; 0 means no limit. */
export interface CloudDiskConfig {
  enabled: boolean
  maxFileSize?: number
  personalStorageLimit?: number
  teamStorageLimit?: number
  allowedFileTypes?: string
}

/** The server formats the sizes. */
export interface CloudDiskUsage {
  usagePercentage: number
  usedSpaceFormatted: string
  totalSpaceFormatted: string
}

export interface CloudDiskShareContent {
  /** False once the share has expired. */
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
  /** Empty in the root of the disk. */
  folderPath?: string
  fileSize?: number
  deleteUserName?: string
  deleteTime?: Moment
  /** The folder that a restored folder returns to. */
  parentId?: string
  /** The folder that a restored file returns to. */
  folderId?: string
}

export interface CloudDiskRecyclePage {
  content?: CloudDiskRecycleEntry[]
  /** Counts from 0. */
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
  /** The head of the department. */
  masterId?: string
  adminUserIds?: string[]
}

/** The type of messages that share a folder. */
export const CloudDiskMessageType = { FOLDER: 'cloud_disk_folder' } as const

/** The content of such a message. */
export interface CloudDiskFolder {
  id: string
  name: string
  /** The user who shared the folder, not necessarily its owner. */
  creatorId: string
  creatorName: string
  createTime: Moment
  /** Without files in subfolders. */
  fileCount: number
  diskType: CloudDiskType
  fileList: []
  folderList: []
  /** Lets the recipients open the folder. Without it they need their own permission. */
  shareKey?: string
  allowEdit?: boolean
  expireTime?: number
}
