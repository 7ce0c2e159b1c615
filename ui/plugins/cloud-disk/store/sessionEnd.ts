const endings = new Set<() => void>()

/** For stores that something ends in with the sign-in. They are loaded when they are needed, this at every start. */
export const onSessionEnd = (end: () => void): unknown => endings.add(end)

export function endSession(): void {
  for (const end of endings) end()
}
