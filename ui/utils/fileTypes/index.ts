import excelIcon from '@/assets/icons/files/excelIcon.svg'
import pdfIcon from '@/assets/icons/files/pdfIcon.svg'
import pptIcon from '@/assets/icons/files/pptIcon.svg'
import txtIcon from '@/assets/icons/files/txtIcon.svg'
import videoIcon from '@/assets/icons/files/videoIcon.svg'
import wordIcon from '@/assets/icons/files/wordIcon.svg'
import zipIcon from '@/assets/icons/files/zipIcon.svg'
import { i18n } from '@/locales'
import { stripBidiOverrides } from '../readingOrder'
import tables from './tables.json'

export type FileType = keyof typeof tables.FILE_TYPE_EXTENSIONS
export const FileType = tables.FileType as { [Name in keyof typeof tables.FileType]: Lowercase<Name> }

type Table = Record<string, string | undefined>

const ICONS: Table = { zipIcon, wordIcon, pptIcon, pdfIcon, excelIcon, txtIcon, videoIcon }
const EXTENSION_ICON_MAP: Table = tables.EXTENSION_ICON_MAP
const FILE_TYPE_DEFAULT_ICON_MAP: Table = tables.FILE_TYPE_DEFAULT_ICON_MAP
const FILE_TYPE_ICON_CLASS_MAP: Table = tables.FILE_TYPE_ICON_CLASS_MAP

const typeByExtension = new Map(
  Object.entries(tables.FILE_TYPE_EXTENSIONS).flatMap(([type, extensions]) =>
    extensions.map((extension) => [extension, type as FileType] as const),
  ),
)

/** The last segment of a path with slashes or backslashes. */
export const getFileName = (path?: string | null): string =>
  stripBidiOverrides(path).trim().replaceAll('\\', '/').split('/').at(-1) ?? ''

/**
 * The lower-case extension of a file name or path. With `allowBare` a name without a dot, such as "pdf", counts as one.
 */
export function extractExtension(target?: string | null, allowBare = true): string {
  const name = getFileName(target).toLowerCase()
  const dot = name.lastIndexOf('.')
  if (dot > 0 && dot < name.length - 1) return name.slice(dot + 1)
  if (name.startsWith('.')) return name.slice(1)
  return allowBare && dot < 0 ? name : ''
}

export const getFileExtension = (fileName?: string | null): string => extractExtension(fileName, false)

export const getFileType = (target?: string | null): FileType =>
  typeByExtension.get(extractExtension(target)) ?? FileType.UNKNOWN
export const getFileTypeFromExtension = getFileType

export const isImageFile = (target?: string | null): boolean => getFileType(target) === FileType.IMAGE
export const isVideoFile = (target?: string | null): boolean => getFileType(target) === FileType.VIDEO
export const isAudioFile = (target?: string | null): boolean => getFileType(target) === FileType.AUDIO

/** The icon of a file type; undefined where views show their own glyph. */
export function getFileIconAsset(target?: string | null): string | undefined {
  const icon = own(EXTENSION_ICON_MAP, extractExtension(target)) ?? own(FILE_TYPE_DEFAULT_ICON_MAP, getFileType(target))
  return icon && ICONS[icon]
}

export const getFileIconClass = (target?: string | null): string =>
  own(FILE_TYPE_ICON_CLASS_MAP, getFileType(target)) ?? 'file'

export function getFileTypeDisplayName(target?: string | null): string {
  const extension = extractExtension(target)
  return (
    translated(tables.FILE_EXTENSION_I18N_KEYS, extension) ??
    own(tables.FILE_EXTENSION_DISPLAY_NAMES, extension) ??
    extension.toUpperCase()
  )
}

export function getFileBadgeText(target?: string | null): string {
  const extension = extractExtension(target)
  return (
    translated(tables.FILE_EXTENSION_BADGE_I18N_KEYS, extension) ??
    own(tables.FILE_EXTENSION_BADGE_TEXT, extension) ??
    extension.slice(0, 3).toUpperCase()
  )
}

/** Extensions come from received file names: "constructor" must not find an inherited property. */
const own = (table: Table, key: string): string | undefined => (Object.hasOwn(table, key) ? table[key] : undefined)

function translated(keys: Table, extension: string): string | undefined {
  const key = own(keys, extension)
  if (!key) return undefined
  const text = i18n.global.t(key)
  return text === key ? undefined : text
}
