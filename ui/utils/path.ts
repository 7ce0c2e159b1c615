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

/** What follows the "?" of a search: the values in any case, the filters as far as they are set. */
export function toQuery(
  values: Record<string, string | number>,
  filters: Record<string, string | undefined> = {},
): string {
  const query = new URLSearchParams()
  for (const [name, value] of Object.entries(values)) query.set(name, String(value))
  for (const [name, value] of Object.entries(filters)) if (value) query.set(name, value)
  return query.toString()
}

/** Stands for an address that must not be called; the HTTP client fails it instead of sending it. */
export const REFUSED = '\0'
export const isRefused = (address: string): boolean => address.includes(REFUSED)
