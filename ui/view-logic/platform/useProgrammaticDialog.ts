import { nextTick, onMounted, ref } from 'vue'

/** The open state of a dialog mounted by `mountModalApp`: opens it after mounting, so that it animates in and out. */
export function useProgrammaticDialog(closeDialog: () => void) {
  const open = ref(false)
  onMounted(async () => {
    await nextTick()
    open.value = true
  })
  return {
    open,
    requestClose: (): void => {
      open.value = false
    },
    /** For the `closed` event, after the animation. */
    handleClosed: closeDialog,
  }
}
