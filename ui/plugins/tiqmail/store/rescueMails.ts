import { messageSuccess } from '@/constants/toasts'
import { hookTranslate } from '@/locales'
import { useUserStore } from '@/store/userStore'
import { createSerialQueue } from '@/utils/async'
import type { Mail, MailForm } from '../types'
import { copiesLeftBy, MailCopy } from './mailCopies'
import { useMailStore } from './mailStore'

const inTurn = createSerialQueue()
const userId = (): string => useUserStore().user?.id ?? ''

/** Saves the mails that the user was writing when the client quit. One that fails is tried again at the next connection. */
export const rescueMails = (): Promise<void> =>
  inTurn(async () => {
    const user = userId()
    for (const { copy, mail } of copiesLeftBy(user)) {
      if (userId() !== user) return
      try {
        const result = await rescue(copy, mail)
        messageSuccess(hookTranslate(`plugins.tiqmail.compose.messages.${result}`))
      } catch (error) {
        console.error('Mail of an earlier start not saved:', error)
      }
    }
  })

/** Saves a mail whose page closes. If that fails, or the user has signed out by then, `rescueMails` does it later. */
export const saveClosedMail = (copy: MailCopy, mail: MailForm): Promise<unknown> =>
  inTurn(async () => (userId() === mail.senderId ? rescue(copy, mail) : copy.release()))

async function rescue(copy: MailCopy, mail: MailForm): Promise<'sendSuccess' | 'draftSaveSuccess'> {
  try {
    const result = await copy.save(mail)
    copy.drop()
    useMailStore().requestListReload()
    return result
  } finally {
    copy.release()
  }
}

/**
 * Loads a draft after all running saves. `unsaved` is the user's newer text, if an earlier page or start could not save
 * it.
 */
export const openDraft = (load: () => Promise<Mail>): Promise<{ draft: Mail; copy: MailCopy; unsaved?: MailForm }> =>
  inTurn(async () => {
    const draft = await load()
    const left = copiesLeftBy(userId()).find(({ copy }) => copy.take(draft))
    return { draft, copy: left?.copy ?? MailCopy.ofDraft(draft), unsaved: left?.mail }
  })
