import type { VNode } from 'vue'

/**
 * For a picture that leaves the page. A download that hangs would keep all that stood around it in memory, and be all
 * that the next view of the same picture gets.
 */
export const stopLoading = ({ el }: VNode): void => {
  if (el instanceof HTMLImageElement && !el.complete) el.removeAttribute('src')
}
