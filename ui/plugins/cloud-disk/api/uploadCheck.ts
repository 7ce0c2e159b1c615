import { getCurrentLocale } from '@/locales'
import { type CloudDiskConfig, CloudDiskType } from '../types'
import { CloudDiskApiError } from './CloudDiskApiError'

const BYTES_PER_MB = 1024 * 1024

/** The lower of the file and disk limits in MB; undefined without a limit. */
export function resolveUploadSizeLimit(config: CloudDiskConfig, diskType: CloudDiskType): number | undefined {
  const ofDisk = diskType === CloudDiskType.TEAM ? config.teamStorageLimit : config.personalStorageLimit
  const limits = [config.maxFileSize, ofDisk].map(Number).filter((limit) => Number.isFinite(limit) && limit > 0)
  return limits.length ? Math.min(...limits) : undefined
}

/** Splits the server's list into extensions with a dot and MIME types. "*" allows every type. */
export const parseAllowedFileTypes = (allowed?: string | null): string[] =>
  (allowed ?? '')
    .split(/[|,，;；\s]+/)
    .map((type) => (type === '*' || type.includes('/') ? type : `.${type.replace(/^[*.]+/, '')}`))
    .filter((type) => type !== '.')

/** Lowercase with the dot; empty for names such as ".env" or "a.". */
const extractFileExtension = (fileName: string): string => /.(\.[^.]+)$/s.exec(fileName)?.[1]?.toLowerCase() ?? ''

function ensureFileTypeAllowed({ name, type }: File, { allowedFileTypes }: CloudDiskConfig): void {
  const allowed = new Set(parseAllowedFileTypes(allowedFileTypes?.toLowerCase()))
  if (!allowed.size || ['*', extractFileExtension(name), type.toLowerCase()].some((one) => allowed.has(one))) return
  const types = [...allowed].join(getCurrentLocale().startsWith('zh') ? '、' : ', ')
  throw CloudDiskApiError.of('unsupportedType', { types })
}

/** Throws the reason if the file may not be uploaded. */
export async function validateFileForDisk(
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
