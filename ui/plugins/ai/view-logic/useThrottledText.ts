import { nextTick, onScopeDispose, type Ref, shallowRef, watch } from 'vue'
import { nextPaint } from '@/utils/async'

const pause = (time: number): Promise<void> => new Promise((resolve) => setTimeout(resolve, time))

/**
 * A text that grows faster than it can be drawn: once a frame at most, and for no more than half of the time, so that the
 * rest of the page stays as quick as ever.
 */
export function useDrawnText(text: () => string): Readonly<Ref<string>> {
  const drawn = shallowRef(text())
  let isDrawing = false
  let isGone = false
  onScopeDispose(() => {
    isGone = true
  })

  async function draw(): Promise<void> {
    isDrawing = true
    while (drawn.value !== text() && !isGone) {
      const start = performance.now()
      drawn.value = text()
      await nextTick()
      await nextPaint()
      await pause(performance.now() - start)
    }
    isDrawing = false
  }
  watch(text, () => isDrawing || void draw())

  return drawn
}
