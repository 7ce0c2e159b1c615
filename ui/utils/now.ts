import { customRef, type Ref } from 'vue'

const MINUTE_MS = 60_000

/**
 * The current time. What shows or uses it is updated every minute: at midnight, and soon after the clock was set or the
 * user has travelled to another time zone.
 */
export const now: Readonly<Ref<Date>> = customRef((track, trigger) => {
  let timer: ReturnType<typeof setTimeout> | undefined
  const update = (): void => {
    timer = undefined
    trigger()
  }
  return {
    get() {
      track()
      timer ??= setTimeout(update, MINUTE_MS - (Date.now() % MINUTE_MS))
      return new Date()
    },
    set() {},
  }
})
