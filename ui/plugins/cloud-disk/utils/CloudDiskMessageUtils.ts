import type { RecordedTime } from '@/types'
import { readRecord, readText } from '@/utils/readRecord'
import { type CloudDiskFolder, CloudDiskType } from '../types'

const isDiskType = (value: unknown): value is CloudDiskType =>
  Object.values(CloudDiskType).some((diskType) => diskType === value)

/** None, when the share has no end that anybody could name. */
const readTime = (value: unknown): RecordedTime =>
  typeof value === 'string' || (typeof value === 'number' && value > 0) ? value : ''

export const CloudDiskMessageUtils = {
  createFolderMessage: (folder: Omit<CloudDiskFolder, 'fileList' | 'folderList'>): CloudDiskFolder => ({
    ...folder,
    fileList: [],
    folderList: [],
  }),

  /** What a card shows, whatever was sent in its place. */
  readFolderMessage(extend: unknown) {
    const { id, name, creatorId, creatorName, createTime, fileCount, diskType, ...record } = readRecord(extend)
    return {
      id: readText(id),
      name: readText(name),
      creatorName: readText(creatorName),
      diskType: isDiskType(diskType) ? diskType : CloudDiskType.PERSONAL,
      shareKey: readText(record.shareKey),
      allowEdit: record.allowEdit === true,
      expireTime: readTime(record.expireTime),
      /** Without these nobody can tell which folder is meant. */
      isValid:
        [id, name, creatorId, creatorName].every(readText) &&
        Boolean(createTime) &&
        typeof fileCount === 'number' &&
        isDiskType(diskType),
    }
  },
}
