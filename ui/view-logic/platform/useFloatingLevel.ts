import { useZIndex } from 'element-plus'
import { type Ref, ref, watch } from 'vue'

/** Shared: an incoming call and the resume buttons of all folded drawers are above the latest drawer. */
const incomingZIndex = ref(0)
const resumeZIndex = ref(0)

/**
 * Puts a drawer above everything that is open when it expands: an incoming call must be visible over a dialog. It also stays
 * above a meeting that the user joins while it rings.
 */
export function useFloatingLevel(isExpanded: Readonly<Ref<boolean>>, isIncoming: boolean) {
  const { nextZIndex } = useZIndex()
  const zIndex = ref(0)

  function moveToTop(): void {
    zIndex.value = nextZIndex()
    incomingZIndex.value = nextZIndex()
    resumeZIndex.value = nextZIndex()
  }
  moveToTop()
  watch(isExpanded, (expands) => {
    if (expands) moveToTop()
  })
  return { zIndex: isIncoming ? incomingZIndex : zIndex, resumeZIndex }
}
