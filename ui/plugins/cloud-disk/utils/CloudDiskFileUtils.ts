import { FileType, getFileExtension, getFileType } from '@/utils/fileTypes'
import { formatFileSize } from '@/utils/formatFileSize'
import type { CloudDiskFileItem } from '../types'

/** The categories of the file type filter. */
export type FileCategory = Exclude<FileType, 'text' | 'application' | 'unknown'> | 'other'

function mapFileTypeToCategory(type: FileType): FileCategory {
  switch (type) {
    case FileType.TEXT:
      return 'document'
    case FileType.APPLICATION:
    case FileType.UNKNOWN:
      return 'other'
    default:
      return type
  }
}

/** The extension that decides the category and the icon. */
export const fileTypeOf = ({ fileType, fileName }: CloudDiskFileItem): string => fileType || getFileExtension(fileName)

export const CloudDiskFileUtils = {
  formatFileSize,
  /** An empty category keeps all files. */
  filterFilesByType: (
    files: readonly CloudDiskFileItem[],
    category: FileCategory | '',
  ): readonly CloudDiskFileItem[] =>
    category ? files.filter((file) => mapFileTypeToCategory(getFileType(fileTypeOf(file))) === category) : files,
}
