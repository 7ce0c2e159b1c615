import { isAbsolute, join, parse, resolve, sep } from 'node:path'

// biome-ignore lint/suspicious/noControlCharactersInRegex: Windows takes none of them in a name
const ILLEGAL_CHARS_RE = /[<>:"|?*\u0000-\u001F]/g

/** Devices on Windows, whatever ending they are given. A file that is sent on may arrive there, so nobody gets them. */
const WINDOWS_RESERVED_NAMES = new Set([
  ...['CON', 'PRN', 'AUX', 'NUL'],
  ...[1, 2, 3, 4, 5, 6, 7, 8, 9].flatMap((number) => [`COM${number}`, `LPT${number}`]),
])

// Linux counts bytes, of which a Chinese character takes three.
const LONGEST_NAME = 255
const lengthOf = (name: string): number => (process.platform === 'win32' ? name.length : Buffer.byteLength(name))

// What follows the last full stop of a sentence is none.
const ENDING = /\.[^\s.]{1,30}$/

const downloadName = (): string => `download-${Date.now()}`

/** One part of a path as every system can store it; none when nothing usable is left. */
export function sanitizePathSegment(segment: string): string | undefined {
  const cleaned = segment
    .replace(ILLEGAL_CHARS_RE, '')
    .trim()
    .replace(/^\.+|(?<!\.)\.+$/g, '')
  const [name = ''] = cleaned.split('.')
  return cleaned.trim() && !WINDOWS_RESERVED_NAMES.has(name.trimEnd().toUpperCase()) ? cleaned : undefined
}

const cleanSegments = (segments: string[]): string[] =>
  segments.flatMap((segment) => sanitizePathSegment(segment) ?? [])

/** A name from a page as a relative path. It never fails: what leads elsewhere is left out. */
export function sanitizeFileName(fileName: string | undefined): string {
  return cleanSegments((fileName ?? '').replaceAll('\\', '/').split('/')).join('/') || downloadName()
}

/** The name under which a file is saved: the given one, else that in its address. */
export function resolveDownloadFileName(fileUrl: string, fileName: string | undefined): string {
  if (fileName?.trim()) return sanitizeFileName(fileName)
  let address = fileUrl
  try {
    address = decodeURIComponent(fileUrl)
  } catch (error) {
    console.warn('解析下载文件名失败，使用降级文件名', error)
  }
  const [path = ''] = address.split(/[?#]/)
  return path.slice(path.lastIndexOf('/') + 1) || downloadName()
}

/** The place of a relative path below a folder; refuses whatever could lead out of it. */
export function resolveSafeChildPath(baseDir: string, relativePath: string): string {
  const base = resolve(baseDir)
  if (isAbsolute(relativePath)) throw new Error(`安全错误：拒绝绝对路径输入: ${relativePath}`)
  const segments = relativePath.replaceAll('\\', '/').split('/')
  if (segments.includes('..')) throw new Error(`安全错误：路径中包含非法的 ".." 段: ${relativePath}`)
  const kept = cleanSegments(segments)
  if (!kept.length) throw new Error(`安全错误：路径清理后为空: ${relativePath}`)
  // Windows can't find a name again that ends in a blank.
  const resolved = join(base, ...kept.map((segment) => fitName(segment.trimEnd())))
  if (!isWithin(base, resolved)) throw escapes(relativePath, resolved)
  return resolved
}

export const isWithin = (folder: string, path: string): boolean =>
  path === folder || path.startsWith(folder.endsWith(sep) ? folder : folder + sep)

export const escapes = (path: string, resolved: string): Error =>
  new Error(`安全错误：路径逃逸了基础目录: ${path} => ${resolved}`)

/** The same path with a time in its name, for a file whose own name is taken. */
export function timedPath(path: string, time: number | string = Date.now()): string {
  const { dir, base } = parse(path)
  return join(dir, fitName(base, `_${time}`))
}

export function freePath(path: string, isTaken: (path: string) => boolean): string {
  let free = path
  for (let time = Date.now(); isTaken(free); time++) free = timedPath(path, time)
  return free
}

/** Whether a path is this one, perhaps with some time in its name. */
export function isFormOf(path: string, plain: string): boolean {
  const [, time] = /_(\d+)(\.[^.]*)?$/.exec(path) ?? []
  return path === plain || (time !== undefined && path === timedPath(plain, time))
}

/** The name with an addition ahead of its ending; cut there when it is longer than the disk allows. */
function fitName(fileName: string, addition = ''): string {
  const [ending = ''] = ENDING.exec(fileName) ?? []
  const name = fileName.slice(0, fileName.length - ending.length)
  const rest = addition + ending
  if (lengthOf(name + rest) <= LONGEST_NAME) return name + rest
  let kept = ''
  for (const character of name) {
    if (lengthOf(kept + character + rest) > LONGEST_NAME) break
    kept += character
  }
  return kept.replace(/[\s.]+$/, '') + rest
}
