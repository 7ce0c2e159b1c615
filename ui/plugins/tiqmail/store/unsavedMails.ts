/** Mails that are being written, each by the way to save it. */
const mails = new Set<() => Promise<unknown>>()

/** Returns the way to be forgotten. */
export function registerUnsavedMail(save: () => Promise<unknown>): () => void {
  mails.add(save)
  return () => mails.delete(save)
}

export const saveUnsavedMails = (): Promise<unknown> => Promise.allSettled([...mails].map((save) => save()))
