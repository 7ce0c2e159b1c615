/** A file that was sent in a chat, as the server lists it. */
export interface FileStore {
  id: string
  fromId: string
  /** Absent for files from a direct chat. */
  groupId?: string
  url: string
  originalFilename: string
  /** Without the dot. */
  fileExt?: string
  /** In bytes. */
  fileSize: number
  fileHash?: string
  /** When it was sent, in milliseconds. */
  createTime: number
}
