import { StorageService } from './storage'

/** Records of a user that outlive a restart and a sign-out. Each has a storage key of its own below `prefix`. */
export function createUserRecords<T extends { id: string }>(prefix: string) {
  const keyOf = (userId: string, id: string): string => `${prefix}:${userId}:${id}`
  /** Records that didn't fit into the storage. They last as long as the page. */
  const unsaved = new Map<string, T>()

  return {
    /** Returns false if the storage is full. */
    keep(userId: string, record: T): boolean {
      const key = keyOf(userId, record.id)
      const isSaved = StorageService.writeJson('local', key, record)
      if (isSaved) unsaved.delete(key)
      else unsaved.set(key, record)
      return isSaved
    },
    forget(userId: string, id: string): void {
      unsaved.delete(keyOf(userId, id))
      StorageService.removeLocal(keyOf(userId, id))
    },
    read(userId: string): T[] {
      const keys = new Set([...StorageService.localKeys(), ...unsaved.keys()])
      return [...keys]
        .filter((key) => key.startsWith(keyOf(userId, '')))
        .flatMap((key) => unsaved.get(key) ?? (StorageService.readJson('local', key) as T | null) ?? [])
        .filter(({ id }) => !!id)
    },
  }
}
