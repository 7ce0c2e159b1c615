import { customRef, type Ref } from 'vue'

const MINUTE_MS = 60_000

/**
 * The current time. What shows or uses it is updated every minute: at midnight, and soon after the clock was set or the
 * user has travelled to another time zone.
 */
export const now: Readonly<Ref<Date>> = customRef((track, trigger) => {
  let isUpdatePending = false
  const update = (): void => {
    isUpdatePending = false
    trigger()
  }
  return {
    get() {
      track()
      if (!isUpdatePending) setTimeout(update, MINUTE_MS - (Date.now() % MINUTE_MS))
      isUpdatePending = true
      return new Date()
    },
    set() {},
  }
})
