import type { VNode } from 'vue'

/**
 * For `@vue:before-unmount` of an image: cancels its download. A stalled one would keep the removed elements in memory,
 * and the next image with the same URL would wait for it.
 */
export const stopLoading = ({ el }: VNode): void => {
  if (el instanceof HTMLImageElement && !el.complete) el.removeAttribute('src')
}
