/**
 * Builds the address of a server call: every value is encoded, so that no id from a message can name another call.
 * Before the "?" a value also may not be empty, "." or "..", which would change the path: such a call fails.
 */
export function path(parts: TemplateStringsArray, ...values: (string | number | boolean)[]): string {
  let address = parts[0] ?? ''
  for (const [index, value] of values.entries()) {
    const text = String(value)
    if (!address.includes('?') && (text === '' || text === '.' || text === '..')) return REFUSED
    // Half a character, as a cut emoji leaves it, can't be encoded.
    address += encodeURIComponent(text.replace(/\p{Surrogate}/gu, '\uFFFD')) + (parts[index + 1] ?? '')
  }
  return address
}

/** Stands for an address that must not be called; the HTTP client fails it instead of sending it. */
export const REFUSED = '\0'
export const isRefused = (address: string): boolean => address.includes(REFUSED)
