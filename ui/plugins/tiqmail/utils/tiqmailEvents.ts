import { createEventHook } from '@vueuse/core'

export const TIQMAIL_EVENT_MAIL_READ = 'mail-read'

const events = { [TIQMAIL_EVENT_MAIL_READ]: createEventHook<{ id: string }>() }

/** Subscribes to an event between mail views; returns the function that unsubscribes. */
export const tiqmailOn = (name: keyof typeof events, handler: (payload: { id: string }) => void): (() => void) =>
  events[name].on(handler).off

/** Call it after the server has marked the mail as read. */
export const notifyMailRead = (id: string): void => void events[TIQMAIL_EVENT_MAIL_READ].trigger({ id })
