import { messageSuccess } from '@/constants/toasts'
import { hookTranslate } from '@/locales'
import { useUserStore } from '@/store/userStore'
import { createSerialQueue } from '@/utils/async'
import type { MailForm } from '../types'
import { BOX_TEXTS, copiesLeftBy, type MailCopy, type OwnBox } from './mailCopies'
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
        const box = await rescue(copy, mail)
        messageSuccess(hookTranslate(BOX_TEXTS[box].success))
      } catch (error) {
        console.error('Mail of an earlier start not saved:', error)
      }
    }
  })

/** Saves a mail whose page closes. If that fails, or the user has signed out by then, `rescueMails` does it later. */
export const saveClosedMail = (copy: MailCopy, mail: MailForm): Promise<unknown> =>
  inTurn(async () => (userId() === mail.senderId ? rescue(copy, mail) : copy.release()))

async function rescue(copy: MailCopy, mail: MailForm): Promise<OwnBox> {
  try {
    const box = await copy.putInto('drafts', mail)
    copy.drop()
    useMailStore().requestListReload()
    return box
  } finally {
    copy.release()
  }
}
