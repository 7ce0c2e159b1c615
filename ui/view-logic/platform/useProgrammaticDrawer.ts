import { useProgrammaticDialog } from './useProgrammaticDialog'

/** `useProgrammaticDialog` for drawers. */
export function useProgrammaticDrawer(closeDialog: () => void) {
  const { open: visible, ...closing } = useProgrammaticDialog(closeDialog)
  return { visible, ...closing }
}
