import type { RecordedTime } from '@/types'
import { readRecord, readText } from '@/utils/readRecord'
import { type CloudDiskFolder, CloudDiskType } from '../types'

const isDiskType = (value: unknown): value is CloudDiskType =>
  Object.values(CloudDiskType).some((diskType) => diskType === value)

/** Empty if the message has no valid expiry. */
const readTime = (value: unknown): RecordedTime =>
  typeof value === 'string' || (typeof value === 'number' && value > 0) ? value : ''

export const CloudDiskMessageUtils = {
  createFolderMessage: (folder: Omit<CloudDiskFolder, 'fileList' | 'folderList'>): CloudDiskFolder => ({
    ...folder,
    fileList: [],
    folderList: [],
  }),

  /** The content of a folder message. Other clients may send anything: invalid fields get defaults. */
  readFolderMessage(extend: unknown) {
    const record = readRecord(extend)
    return {
      id: readText(record.id),
      name: readText(record.name),
      creatorName: readText(record.creatorName),
      diskType: isDiskType(record.diskType) ? record.diskType : CloudDiskType.PERSONAL,
      shareKey: readText(record.shareKey),
      allowEdit: record.allowEdit === true,
      expireTime: readTime(record.expireTime),
    }
  },

  /** Whether the message has all fields that are needed to open the folder. */
  validateFolderMessage(extend: unknown): boolean {
    const { id, name, creatorId, creatorName, createTime, fileCount, diskType } = readRecord(extend)
    return (
      [id, name, creatorId, creatorName].every(readText) &&
      Boolean(createTime) &&
      typeof fileCount === 'number' &&
      isDiskType(diskType)
    )
  },
}
