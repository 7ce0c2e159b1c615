export type { FolderInfo, IWindowControl } from './IWindowControl'
export { useInjectWindowControl, useInjectWindowControlOptional, windowControlKey } from './useInjectWindowControl'
export { useMaximized } from './useMaximized'
