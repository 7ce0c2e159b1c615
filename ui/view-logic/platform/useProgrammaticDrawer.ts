import { useProgrammaticDialog } from './useProgrammaticDialog'

/** The open state of a drawer in an application of its own: it slides in once it is there, and out before it goes. */
export function useProgrammaticDrawer(closeDialog: () => void) {
  const { open: visible, ...closing } = useProgrammaticDialog(closeDialog)
  return { visible, ...closing }
}
