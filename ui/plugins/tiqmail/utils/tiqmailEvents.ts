import { createEventHook } from '@vueuse/core'

export const TIQMAIL_EVENT_MAIL_READ = 'mail-read'

const events = { [TIQMAIL_EVENT_MAIL_READ]: createEventHook<{ id: string }>() }

/** Hears what the views of the mail section tell each other; returns the way to stop. */
export const tiqmailOn = (name: keyof typeof events, handler: (payload: { id: string }) => void): (() => void) =>
  events[name].on(handler).off

/** The server knows that the mail has been read. */
export const notifyMailRead = (id: string): void => void events[TIQMAIL_EVENT_MAIL_READ].trigger({ id })
