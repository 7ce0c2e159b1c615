import { getCurrentLocale } from '@/locales'
import { type CloudDiskConfig, CloudDiskType } from '../types'
import { CloudDiskApiError } from './CloudDiskApiError'

const BYTES_PER_MB = 1024 * 1024

/** The smaller limit in MB; none without one. */
export function resolveUploadSizeLimit(config: CloudDiskConfig, diskType: CloudDiskType): number | undefined {
  const ofDisk = diskType === CloudDiskType.TEAM ? config.teamStorageLimit : config.personalStorageLimit
  const limits = [config.maxFileSize, ofDisk].map(Number).filter((limit) => Number.isFinite(limit) && limit > 0)
  return limits.length ? Math.min(...limits) : undefined
}

/** What the server takes: `normalized` to compare with, `displayList` for people. "*" stands for anything. */
export function parseAllowedFileTypes(allowed = ''): { normalized: string[]; displayList: string[] } {
  const types = allowed
    .toLowerCase()
    .split(/[|,，;；\s]+/)
    .map((type) => (type === '*' || type.includes('/') ? type : type.replace(/^[*.]+/, '')))
  const normalized = [...new Set(types.filter(Boolean))]
  return { normalized, displayList: normalized.map((type) => (/[*/]/.test(type) ? type : `.${type}`)) }
}

/** The lower-case extension; a name that only begins or ends with a dot has none. */
const extractFileExtension = (fileName: string): string => /.\.([^.]+)$/s.exec(fileName)?.[1]?.toLowerCase() ?? ''

function ensureFileTypeAllowed({ name, type }: File, { allowedFileTypes }: CloudDiskConfig): void {
  const { normalized, displayList } = parseAllowedFileTypes(allowedFileTypes)
  if (!normalized.length) return
  if (['*', extractFileExtension(name), type.toLowerCase()].some((one) => one && normalized.includes(one))) return
  const types = displayList.join(getCurrentLocale().startsWith('zh') ? '、' : ', ')
  throw CloudDiskApiError.of('unsupportedType', { types })
}

/** Fails with the reason why a file may not be uploaded. */
export async function checkUpload(
  file: File | undefined,
  diskType: CloudDiskType,
  getConfig: () => Promise<CloudDiskConfig>,
): Promise<void> {
  if (!file) throw CloudDiskApiError.of('fileRequired')
  if (!file.size) throw CloudDiskApiError.of('fileZero')
  const config = await getConfig()
  if (config.enabled !== true) throw CloudDiskApiError.of('featureDisabled')
  const limit = resolveUploadSizeLimit(config, diskType)
  if (limit && file.size > limit * BYTES_PER_MB) throw CloudDiskApiError.of('sizeLimit', { size: `${limit}MB` })
  ensureFileTypeAllowed(file, config)
}
