import { STORAGE_KEYS } from '@/constants/storageKeys'
import { messageSuccess } from '@/constants/toasts'
import { hookTranslate } from '@/locales'
import { useUserStore } from '@/store/userStore'
import { StorageService } from '@/utils/storage'
import { MailApi } from '../api/MailApi'
import type { MailForm } from '../types'
import { useMailStore } from './mailStore'

/**
 * A client can end at any moment: quit, killed, or with its machine. So whatever is written has a copy on this computer
 * until the server has it. The next start saves what was left as a draft.
 */
const prefixOf = (userId: string): string => `${STORAGE_KEYS.preferences.unsavedMailPrefix}:${userId}:`

/** Copies that somebody looks after: a page that still writes, or a rescue that is under way. */
const held = new Set<string>()

export function createMailCopy() {
  const id = crypto.randomUUID()
  let key = ''
  /** What the server has already. */
  let saved = ''

  return {
    keep(mail: MailForm): void {
      const text = JSON.stringify(mail)
      if (text === saved) return
      key = prefixOf(mail.senderId) + id
      held.add(key)
      StorageService.writeLocal(key, text)
    },
    /** The server has the given mail; without one nothing is left to keep. What was written since stays. */
    drop(mail?: MailForm): void {
      saved = mail ? JSON.stringify(mail) : ''
      if (!mail || StorageService.readLocal(key) === saved) StorageService.removeLocal(key)
    },
    release: (): unknown => held.delete(key),
  }
}

/** Saves the mails that this user was writing when the client ended. What fails waits for the next link. */
export async function rescueMails(): Promise<void> {
  const userId = useUserStore().user?.id
  if (!userId) return
  const left = StorageService.localKeys().filter((key) => key.startsWith(prefixOf(userId)) && !held.has(key))
  for (const key of left) {
    const mail = StorageService.readJson('local', key) as MailForm | null
    if (!mail) continue
    held.add(key)
    try {
      await MailApi.saveDraft(mail)
      StorageService.removeLocal(key)
      useMailStore().requestListReload()
      messageSuccess(hookTranslate('plugins.tiqmail.compose.messages.draftSaveSuccess'))
    } catch (error) {
      console.error('Mail of an earlier start not saved:', error)
    } finally {
      held.delete(key)
    }
  }
}
