/** Resolves after the next frame is painted. */
export const painted = (): Promise<void> =>
  new Promise((resolve) => {
    requestAnimationFrame(() => {
      const { port1, port2 } = new MessageChannel()
      port1.onmessage = () => resolve()
      port2.postMessage(undefined)
    })
  })

function isInSight(element: Element | null): boolean {
  const { top = 0, height = 0 } = element?.getBoundingClientRect() ?? {}
  return height > 0 && top >= 0 && top < innerHeight
}

/** Scrolls to the end in steps of a third of the viewport. Returns the milliseconds of the longest frame. */
export async function scrollThrough(selector: string): Promise<number> {
  const element = document.querySelector(selector)
  let longest = 0
  for (let before = -1, last = performance.now(); element && element.scrollTop > before; ) {
    before = element.scrollTop
    element.scrollTop += element.clientHeight / 3
    await painted()
    longest = Math.max(longest, performance.now() - last)
    last = performance.now()
  }
  return longest
}

/** Returns the milliseconds from a click until an element is visible. */
export async function timeToSee(selector: string, click: () => void): Promise<number> {
  const start = performance.now()
  click()
  do await painted()
  while (!isInSight(document.querySelector(selector)))
  return performance.now() - start
}

const FRAME_MS = 1000 / 60

/** Returns the percentage of late frames during the next `time` milliseconds. */
export async function watchFrames(time: number): Promise<number> {
  const next = () => new Promise<number>(requestAnimationFrame)
  const gaps: number[] = []
  const start = await next()
  for (let last = start; last < start + time; ) {
    const now = await next()
    gaps.push(now - last)
    last = now
  }
  return (100 * gaps.filter((gap) => gap > 1.5 * FRAME_MS).length) / gaps.length
}
