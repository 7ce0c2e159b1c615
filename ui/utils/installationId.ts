import { STORAGE_KEYS } from '@/constants/storageKeys'
import { StorageService } from './storage'

const KEY = STORAGE_KEYS.installation.uuid

/** Identifies this installation to the server; kept across sign-outs. */
export function installationId(): string {
  const kept = StorageService.readLocal(KEY)
  if (kept) return kept
  const id = crypto.randomUUID()
  StorageService.writeLocal(KEY, id)
  return id
}
