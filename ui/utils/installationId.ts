import { STORAGE_KEYS } from '@/constants/storageKeys'
import { StorageService } from './storage'

const KEY = STORAGE_KEYS.installation.uuid

/** The server tells the installations of one user apart by this text; it outlives every sign-in. */
export function installationId(): string {
  const kept = StorageService.readLocal(KEY)
  if (kept) return kept
  const id = crypto.randomUUID()
  StorageService.writeLocal(KEY, id)
  return id
}
