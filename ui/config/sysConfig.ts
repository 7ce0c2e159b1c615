import logo from '@/assets/logo.svg'
import { MESSAGE_SEARCH_MAX_LENGTH, MESSAGE_TEXT_MAX_LENGTH } from '@/constants/messages'
import type { SysConfig } from '@/types'
import { isForeignFile } from './foreignFile'
import { tiqConfig } from './index'
import { ownFile } from './ownFile'
import { getHttpAddress } from './serverAddress'

/** The server's configuration; undefined before it was first loaded. */
type Held = SysConfig | undefined

type FieldOf<T> = { [K in keyof SysConfig]-?: NonNullable<SysConfig[K]> extends T ? K : never }[keyof SysConfig]

// Values of the wrong type are ignored: the text "false" doesn't hide a feature.
const flag = (field: FieldOf<boolean>, byDefault: boolean) => (config: Held) => {
  const value: unknown = config?.[field]
  return typeof value === 'boolean' ? value : byDefault
}
const numberWhere =
  (holds: (value: number) => boolean) => (field: FieldOf<number>, byDefault: number) => (config: Held) => {
    const value: unknown = config?.[field]
    return typeof value === 'number' && holds(value) ? value : byDefault
  }
const positive = numberWhere((value) => value > 0)
const nonNegative = numberWhere((value) => value >= 0)
const trimmed = (value: unknown): string => (typeof value === 'string' ? value.trim() : '')

export const DEFAULT_APP_NAME = 'T-IQ PRO'
export const DEFAULT_UPLOAD_SIZE = 1000 * 1024 * 1024
/** Eight or more Latin letters and digits, with a small letter, a capital and a digit. */
export const DEFAULT_PASSWORD_REGEX = '^(?=.*[a-z])(?=.*[A-Z])(?=.*\\d)[a-zA-Z\\d]{8,}$'
export const DEFAULT_PASSWORD_REGEX_DESC =
  '至少8位长;必须包含至少一个小写字母、一个大写字母、一个数字;只允许字母和数字的组合'

export const resolveShowCloudDisk = flag('showCloudDisk', true)
export const resolveShowAiChat = flag('showAiChat', true)
export const resolveShowSolitaire = flag('showSolitaire', true)
export const resolveShowTiqmail = flag('showTiqmail', true)
export const resolveShowFiles = flag('showFiles', true)
export const resolveShowMap = flag('showMap', true)
export const resolveShowDept = flag('showDept', true)
export const resolveShowOauth2 = flag('showOauth2', true)
export const resolveShowVideo = flag('showVideo', true)
export const resolveShowMeeting = flag('showMeeting', true)

export const resolveGroupNameMinLength = nonNegative('groupNameMinLength', 1)
export const resolveGroupNameMaxLength = positive('groupNameMaxLength', 50)
export const resolveGroupAnnouncementMinLength = nonNegative('groupAnnouncementMinLength', 5)
export const resolveGroupAnnouncementMaxLength = positive('groupAnnouncementMaxLength', 100)
export const resolveSolitaireTitleMaxLength = positive('solitaireTitleMaxLength', 200)
export const resolveSolitaireContentMaxLength = positive('solitaireContentMaxLength', 45)
export const resolveMeetingChatMaxLength = positive('meetingChatMaxLength', 200)
export const resolveMessageTextMaxLength = positive('messageTextMaxLength', MESSAGE_TEXT_MAX_LENGTH)
export const resolveMessageSearchMaxLength = positive('messageSearchMaxLength', MESSAGE_SEARCH_MAX_LENGTH)

export const resolveUploadSizeLimit = (config: Held, byDefault = DEFAULT_UPLOAD_SIZE): number =>
  positive('uploadSize', byDefault)(config)

export const resolveAppName = (config: Held): string => trimmed(config?.appName) || tiqConfig.name || DEFAULT_APP_NAME
export const resolveServerVersion = (config: Held): string => trimmed(config?.serverVersion)
export const resolvePasswordRegex = (config: Held): string => trimmed(config?.passwordRegex) || DEFAULT_PASSWORD_REGEX
export const resolvePasswordRegexDesc = (config: Held): string =>
  trimmed(config?.passwordRegexDesc) || DEFAULT_PASSWORD_REGEX_DESC

// The server may send the text "null" for users without a department.
export const hasDepartment = (deptId: string | undefined): boolean => !['', 'null'].includes(trimmed(deptId))

// In test mode calls and meetings of users without a department are limited; 0 minutes is no limit.
const testModeLimit = (field: FieldOf<number>) => (config: Held, deptId: string | undefined) =>
  config?.testMode === true && !hasDepartment(deptId) ? nonNegative(field, 0)(config) : 0
export const resolveTestModeVideoDurationLimit = testModeLimit('testModeVideoDurationLimit')
export const resolveTestModeMeetingDurationLimit = testModeLimit('testModeMeetingDurationLimit')

/** Paths that start with "/" are on the server; other addresses are used unchanged, except files on other computers. */
export function resolveAssetUrl(configured: string | undefined, fallback: string, base = getHttpAddress()): string {
  const address = trimmed(configured)
  if (address.startsWith('/')) return base + address
  return address && !isForeignFile(address) ? address : fallback
}

export const resolveAppLogoUrl = (config: Held): string => resolveAssetUrl(config?.appLogoUrl, logo)
export const resolveNotificationSoundUrl = (config: Held): string =>
  resolveAssetUrl(config?.notificationSoundUrl, resolveAssetUrl(tiqConfig.soundPath, ownFile('/static/Message.mp3')))

/** Extensions that are sent as images and videos; all others are sent as files. */
export const CHAT_IMAGE_EXTENSIONS = ['jpg', 'jpeg', 'png', 'gif', 'bmp', 'webp'] as const
export const CHAT_VIDEO_EXTENSIONS = ['mp4', 'webm'] as const

const ANY = '*'

export const normalizeUploadExtension = (extension: string): string => extension.trim().toLowerCase().replace(/^\./, '')

/** The extensions that the server accepts; empty if it sends none. */
export const resolveUploadFileTypes = (uploadType: string | undefined): string[] =>
  typeof uploadType === 'string' ? uploadType.split(',').map(normalizeUploadExtension).filter(Boolean) : []

/** Files without an extension are refused even if all extensions are allowed. */
export function isExtensionAllowedByUploadPolicy(extension: string, allowed: readonly string[]): boolean {
  const wanted = normalizeUploadExtension(extension)
  return wanted !== '' && allowed.some((entry) => entry === ANY || normalizeUploadExtension(entry) === wanted)
}

const isOneOf = (list: readonly string[]) => (extension: string) => list.includes(normalizeUploadExtension(extension))
export const isChatImageExtension = isOneOf(CHAT_IMAGE_EXTENSIONS)
export const isChatVideoExtension = isOneOf(CHAT_VIDEO_EXTENSIONS)

/** The candidates that the server accepts, for a file picker. */
export const resolvePickerExtensions = (allowed: readonly string[], candidates: readonly string[]): string[] =>
  candidates.filter((candidate) => isExtensionAllowedByUploadPolicy(candidate, allowed))
