import { STORAGE_KEYS } from '@/constants/storageKeys'
import { serverTime } from '@/utils/serverClock'
import { StorageService } from '@/utils/storage'
import type { Mail, MailForm } from '../types'
import { snapshotOfForm, snapshotOfMail } from '../utils/composeSnapshot'

/**
 * The client may quit or crash at any moment, so an unsaved mail is also kept in local storage, where `rescueMails` of
 * the next start finds it.
 */
export interface MailCopy extends MailForm {
  /** Snapshot of the draft as it was opened or last saved. */
  storedDraft?: string
  /** When the user sent the mail, by the server's clock. The server may or may not have received it. */
  sentAt?: number
}

export const copyPrefix = (userId: string): string => `${STORAGE_KEYS.preferences.unsavedMailPrefix}:${userId}:`

/** Keys of copies that `rescueMails` must skip: their mail is still being written, or is being rescued. */
export const heldCopies = new Set<string>()

export function createMailCopy() {
  const id = crypto.randomUUID()
  let key = ''
  /** The mail as last kept here, and as last saved on the server. */
  let kept = ''
  let saved = ''
  /** Stored with every copy, for `rescueMails`. */
  let origin: Pick<MailCopy, 'storedDraft' | 'sentAt'> = {}

  function keep(mail: MailForm): void {
    const text = JSON.stringify(mail)
    if (text === saved) return
    kept = text
    key = copyPrefix(mail.senderId) + id
    heldCopies.add(key)
    StorageService.writeJson('local', key, { ...mail, ...origin } satisfies MailCopy)
  }

  return {
    /** Call it when the page has loaded another mail; for a draft, with the response of the server. */
    begin(draft?: Mail): void {
      saved = ''
      origin = { storedDraft: draft && snapshotOfMail(draft) }
    },
    keep,
    keepSent(mail: MailForm): void {
      saved = ''
      origin.sentAt = serverTime()
      keep(mail)
    },
    /** The server has saved the mail as a draft. A copy with later changes stays. */
    markSaved(mail: MailForm): void {
      saved = JSON.stringify(mail)
      origin = { storedDraft: snapshotOfForm(mail) }
      if (kept === saved) StorageService.removeLocal(key)
    },
    drop(): void {
      saved = ''
      StorageService.removeLocal(key)
    },
    release: (): unknown => heldCopies.delete(key),
  }
}
