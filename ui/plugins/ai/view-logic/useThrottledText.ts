import { promiseTimeout } from '@vueuse/core'
import { nextTick, type Ref, shallowRef, watch } from 'vue'
import { createLatestGuard, nextPaint } from '@/utils/async'

/**
 * Follows a text that grows faster than it can be rendered: at most once per frame and half of the time, so that the page
 * stays responsive.
 */
export function useThrottledText(text: () => string): Readonly<Ref<string>> {
  const rendered = shallowRef(text())
  let isRendering = false
  const isMounted = createLatestGuard().start()

  async function render(): Promise<void> {
    isRendering = true
    while (rendered.value !== text() && isMounted()) {
      const start = performance.now()
      rendered.value = text()
      await nextTick()
      await nextPaint()
      await promiseTimeout(performance.now() - start)
    }
    isRendering = false
  }
  watch(text, () => isRendering || void render())

  return rendered
}
