/** One function for each mail that is being written: saves it as a draft. */
const mails = new Set<() => Promise<unknown>>()

/** Returns a function that removes the mail again. */
export function registerUnsavedMail(save: () => Promise<unknown>): () => void {
  mails.add(save)
  return () => mails.delete(save)
}

export const saveUnsavedMails = (): Promise<unknown> => Promise.allSettled([...mails].map((save) => save()))
