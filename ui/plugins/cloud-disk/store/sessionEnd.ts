const endings = new Set<() => void>()

/** Registers what a store does at sign-out. Stores load on first use, this module at every start. */
export const onSessionEnd = (end: () => void): unknown => endings.add(end)

export function endSession(): void {
  for (const end of endings) end()
}
