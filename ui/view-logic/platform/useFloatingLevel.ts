import { useZIndex } from 'element-plus'
import { type Ref, ref, watch } from 'vue'

/** The buttons of all folded drawers lie above whichever drawer has come last. */
const resumeZIndex = ref(0)

/** Whoever rings while a dialog is open has to be seen and answered: a drawer lies above all that was open before. */
export function useFloatingLevel(isExpanded: Readonly<Ref<boolean>>) {
  const { nextZIndex } = useZIndex()
  const zIndex = ref(0)

  function rise(): void {
    zIndex.value = nextZIndex()
    resumeZIndex.value = nextZIndex()
  }
  rise()
  watch(isExpanded, (expands) => {
    if (expands) rise()
  })
  return { zIndex, resumeZIndex }
}
