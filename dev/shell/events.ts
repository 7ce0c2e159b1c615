import type { EventEmitter } from 'node:events'

/** Emits an event that its listeners may prevent; tells whether none of them did. */
export function ask(emitter: EventEmitter, name: string, details: object = {}): boolean {
  const event = {
    ...details,
    defaultPrevented: false,
    preventDefault() {
      event.defaultPrevented = true
    },
  }
  emitter.emit(name, event)
  return !event.defaultPrevented
}
