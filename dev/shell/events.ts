import type { EventEmitter } from 'node:events'

/** Emits an event. Returns false if a listener has prevented its default action. */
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
