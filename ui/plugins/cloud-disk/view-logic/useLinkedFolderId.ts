import { useRoute } from 'vue-router'

/** The folder id in the address of the page. */
export function useLinkedFolderId(): string | undefined {
  const { folderId } = useRoute().query
  return typeof folderId === 'string' ? folderId : undefined
}
