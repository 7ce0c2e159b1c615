/** Settles when what has just been drawn is on the screen. */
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

/** Milliseconds from a click until an element can be seen. */
export async function timeToSee(selector: string, click: () => void): Promise<number> {
  const start = performance.now()
  click()
  do await painted()
  while (!isInSight(document.querySelector(selector)))
  return performance.now() - start
}
