import { useRoute } from 'vue-router'

/** The folder that a link leads to, if it names one. */
export function folderOfLink(): string | undefined {
  const { folderId } = useRoute().query
  return typeof folderId === 'string' ? folderId : undefined
}
