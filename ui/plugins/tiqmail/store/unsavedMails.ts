import type { Mail } from '../types'

/** A mail that is being written, perhaps in a page that the user has left. */
interface OpenMail {
  /** Saves it as a draft and ends its page. */
  close: () => Promise<unknown>
  /** Returns true if the mail is a newer version of this draft. */
  continues: (draft: Mail) => boolean
}

const mails = new Set<OpenMail>()

/** Returns a function that removes the mail again. */
export function registerUnsavedMail(mail: OpenMail): () => void {
  mails.add(mail)
  return () => mails.delete(mail)
}

const closeAll = (open: readonly OpenMail[]): Promise<unknown> => Promise.allSettled(open.map(({ close }) => close()))

export const saveUnsavedMails = (): Promise<unknown> => closeAll([...mails])

/** Closes the open mail that is a newer version of this draft. Returns false if there is none. */
export async function closeMailOf(draft: Mail): Promise<boolean> {
  const open = [...mails].filter(({ continues }) => continues(draft))
  await closeAll(open)
  return open.length > 0
}
