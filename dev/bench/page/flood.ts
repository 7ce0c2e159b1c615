import type { App, ComponentPublicInstance } from 'vue'
import { painted } from './frames'

const seen = {
  /** Duration of each long task in milliseconds. */
  longTasks: [] as number[],
  storageWrites: 0,
  rowRenders: 0,
  /** For each message, the milliseconds from receiving it until its chat shows the badge. */
  badges: [] as number[],
}
const arrivals = new Map<string, number>()

globalThis.WebSocket = class extends WebSocket {
  constructor(...address: ConstructorParameters<typeof WebSocket>) {
    super(...address)
    this.addEventListener('message', ({ data }) => {
      const [text] = /消息 \d+/.exec(data) ?? []
      if (text) arrivals.set(text, performance.now())
    })
  }
}

const { setItem } = Storage.prototype
Storage.prototype.setItem = function (...entry) {
  seen.storageWrites += 1
  setItem.apply(this, entry)
}

function countRow(this: ComponentPublicInstance): void {
  if (this.$options.__name === 'ContactRow') seen.rowRenders += 1
}
// Vue sets this property when it mounts an application, before the first page is loaded.
Object.defineProperty(Element.prototype, '__vue_app__', {
  set: (app: App) => void app.mixin({ mounted: countRow, updated: countRow }),
})

async function watchBadges(isOver: () => boolean): Promise<void> {
  while (!isOver()) {
    await painted()
    const now = performance.now()
    for (const row of document.querySelectorAll('.contact-row:has(.badge)')) {
      const text = row.querySelector('.text')?.textContent ?? ''
      const arrival = arrivals.get(text)
      if (arrival !== undefined) seen.badges.push(now - arrival)
      arrivals.delete(text)
    }
  }
}

/** Collects the measurements for the next `time` milliseconds. */
export async function watchFlood(time: number): Promise<typeof seen> {
  const observer = new PerformanceObserver((tasks) => {
    for (const { duration } of tasks.getEntries()) seen.longTasks.push(duration)
  })
  observer.observe({ type: 'longtask' })
  Object.assign(seen, { storageWrites: 0, rowRenders: 0 })
  const end = performance.now() + time
  await watchBadges(() => performance.now() > end)
  observer.disconnect()
  return seen
}

/** Returns the milliseconds from receiving the first of many messages until the last is shown, and the longest task. */
export async function timeBurst(count: number): Promise<{ total: number; longestTask: number }> {
  let longestTask = 0
  const observer = new PerformanceObserver((tasks) => {
    for (const { duration } of tasks.getEntries()) longestTask = Math.max(longestTask, duration)
  })
  observer.observe({ type: 'longtask' })
  arrivals.clear()
  do await painted()
  while (!document.getElementById('message-box')?.textContent?.includes(`消息 ${count}`))
  const total = performance.now() - (arrivals.get('消息 1') ?? 0)
  observer.disconnect()
  return { total, longestTask }
}
