import { useZIndex } from 'element-plus'
import { type Ref, ref, watch } from 'vue'

/** Shared: the resume buttons of all folded drawers are above the latest drawer. */
const resumeZIndex = ref(0)

/** Puts a drawer above everything that is open when it expands: an incoming call must be visible over a dialog. */
export function useFloatingLevel(isExpanded: Readonly<Ref<boolean>>) {
  const { nextZIndex } = useZIndex()
  const zIndex = ref(0)

  function moveToTop(): void {
    zIndex.value = nextZIndex()
    resumeZIndex.value = nextZIndex()
  }
  moveToTop()
  watch(isExpanded, (expands) => {
    if (expands) moveToTop()
  })
  return { zIndex, resumeZIndex }
}
