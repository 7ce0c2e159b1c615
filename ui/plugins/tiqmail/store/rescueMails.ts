import { TiqApiError } from '@/api/TiqApiError'
import { messageSuccess } from '@/constants/toasts'
import { DictUtils } from '@/enum'
import { hookTranslate } from '@/locales'
import { useUserStore } from '@/store/userStore'
import { StorageService } from '@/utils/storage'
import { BOX_CALLS, MailApi } from '../api/MailApi'
import type { MailForm } from '../types'
import { snapshotOfForm, snapshotOfMail } from '../utils/composeSnapshot'
import { copyPrefix, heldCopies, type MailCopy } from './mailCopies'
import { useMailStore } from './mailStore'

/** Mail times are rounded to seconds, and clocks differ a little. */
const TIME_TOLERANCE_MS = 60_000

/** Saves the mails that the user was writing when the client quit. One that fails is tried again at the next connection. */
export async function rescueMails(): Promise<void> {
  const userId = useUserStore().user?.id
  if (!userId) return
  const keys = StorageService.localKeys().filter((key) => key.startsWith(copyPrefix(userId)) && !heldCopies.has(key))
  for (const key of keys) {
    const copy = StorageService.readJson('local', key) as MailCopy | null
    if (!copy) continue
    heldCopies.add(key)
    try {
      const result = await rescue(copy)
      StorageService.removeLocal(key)
      useMailStore().requestListReload()
      messageSuccess(hookTranslate(`plugins.tiqmail.compose.messages.${result}`))
    } catch (error) {
      console.error('Mail of an earlier start not saved:', error)
    } finally {
      heldCopies.delete(key)
    }
  }
}

async function rescue({ storedDraft, sentAt, ...mail }: MailCopy): Promise<'sendSuccess' | 'draftSaveSuccess'> {
  if (sentAt && (await isStored('outbox', mail, sentAt - TIME_TOLERANCE_MS))) return 'sendSuccess'
  if (!(await isStored('drafts', mail))) {
    const draft = mail.id && (await unlessRefused(MailApi.getMailDetail(mail.id)))
    // Changed, sent or deleted on another device: save a draft of its own, or the newer text would be lost.
    const isUnchanged = draft && draft.isDraft === DictUtils.YES && snapshotOfMail(draft) === storedDraft
    await MailApi.saveDraft({ ...mail, id: isUnchanged ? mail.id : '' })
  }
  return 'draftSaveSuccess'
}

/** Whether the newest mails of a box include this one: the client may have quit before the response arrived. */
async function isStored(box: 'outbox' | 'drafts', mail: MailForm, since = 0): Promise<boolean> {
  const rows = (await unlessRefused(BOX_CALLS[box].fetchPage()))?.content ?? []
  for (const { id, subject, sendTime = '' } of rows) {
    if ((subject ?? '').trim() !== mail.subject.trim() || Date.parse(sendTime) < since) continue
    const stored = await unlessRefused(MailApi.getMailDetail(id))
    if (stored && snapshotOfMail(stored) === snapshotOfForm(mail)) return true
  }
  return false
}

/** Undefined if the server refuses, for example because the mail no longer exists. */
const unlessRefused = <T>(response: Promise<T>): Promise<T | undefined> =>
  response.catch((error: unknown) => {
    if (error instanceof TiqApiError) return undefined
    throw error
  })
