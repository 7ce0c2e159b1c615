export const IMAGE_EXTENSIONS = ['jpg', 'jpeg', 'png', 'gif', 'webp', 'bmp']

/** The file types that the list can be filtered by. */
export const FILE_TYPE_DEFINITIONS = [
  { id: 'image', icon: 'IMG', iconClass: 'image', extensions: IMAGE_EXTENSIONS },
  { id: 'doc', icon: 'W', iconClass: 'word', extensions: ['doc', 'docx'] },
  { id: 'pdf', icon: 'PDF', iconClass: 'pdf', extensions: ['pdf'] },
  { id: 'excel', icon: 'X', iconClass: 'excel', extensions: ['xls', 'xlsx'] },
  { id: 'ppt', icon: 'P', iconClass: 'ppt', extensions: ['ppt', 'pptx'] },
  { id: 'video', icon: 'V', iconClass: 'video', extensions: ['mp4', 'avi', 'mov', 'wmv'] },
  { id: 'audio', icon: 'A', iconClass: 'audio', extensions: ['mp3', 'wav', 'ogg', 'flac'] },
  { id: 'zip', icon: 'Z', iconClass: 'zip', extensions: ['zip', 'rar', '7z', 'tar', 'gz'] },
  { id: 'txt', icon: 'T', iconClass: 'txt', extensions: ['txt', 'text', 'md', 'log'] },
] as const

const typeOf = (extension?: string) =>
  FILE_TYPE_DEFINITIONS.find(({ extensions }) => extensions.some((known) => known === extension?.toLowerCase()))

export const getFileIconClass = (extension?: string): string => typeOf(extension)?.iconClass ?? 'unknown'
export const getFileTypeIcon = (extension?: string): string => typeOf(extension)?.icon ?? '?'
