/** A file that was sent in a chat, as the server lists it. */
export interface FileStore {
  id: string
  fromId: string
  /** Absent where two people were among themselves. */
  groupId?: string
  url: string
  originalFilename: string
  /** Without the dot. */
  fileExt?: string
  /** Bytes. */
  fileSize: number
  fileHash?: string
  /** When it was sent, in milliseconds. */
  createTime: number
}
