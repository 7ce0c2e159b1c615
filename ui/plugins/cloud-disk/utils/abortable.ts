/**
 * An answer that has to come before the sign-in ends. Whatever followed from a later one would be done in the name of the
 * next user.
 */
export async function abortable<T>(end: AbortSignal, answer: Promise<T>): Promise<T> {
  try {
    return await answer
  } finally {
    end.throwIfAborted()
  }
}
