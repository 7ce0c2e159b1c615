import { nextTick, onMounted, ref } from 'vue'

/** The open state of a drawer in an application of its own: it slides in once it is there, and out before it goes. */
export function useProgrammaticDrawer(closeDialog: () => void) {
  const visible = ref(false)
  onMounted(async () => {
    await nextTick()
    visible.value = true
  })
  return {
    visible,
    requestClose: (): void => {
      visible.value = false
    },
    handleClosed: closeDialog,
  }
}
