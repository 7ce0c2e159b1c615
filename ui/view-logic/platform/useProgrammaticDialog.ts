import { nextTick, onMounted, ref } from 'vue'

/** The open state of a dialog in an application of its own: it opens once it is there, and closes before it goes. */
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
    /** For the kit's "closed": the dialog is out of sight. */
    handleClosed: closeDialog,
  }
}
