import { StorageService } from './storage'

/** Records of a user that outlive a restart and a sign-out. Each has a storage key of its own below `prefix`. */
export function createUserRecords<T extends { id: string }>(prefix: string) {
  const keyOf = (userId: string, id: string): string => `${prefix}:${userId}:${id}`
  return {
    keep: (userId: string, record: T): void => StorageService.writeJson('local', keyOf(userId, record.id), record),
    has: (userId: string, id: string): boolean => StorageService.readLocal(keyOf(userId, id)) !== null,
    forget: (userId: string, id: string): void => StorageService.removeLocal(keyOf(userId, id)),
    read: (userId: string): T[] =>
      StorageService.localKeys()
        .filter((key) => key.startsWith(keyOf(userId, '')))
        .flatMap((key) => (StorageService.readJson('local', key) as T | null) ?? [])
        .filter(({ id }) => !!id),
  }
}
