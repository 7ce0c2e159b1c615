/**
 * Builds the path of a server call. Encodes every value: ids come from messages and must not change the call. Before the
 * "?" it also rejects '', '.' and '..', which would change the path.
 */
export function path(parts: TemplateStringsArray, ...values: (string | number | boolean)[]): string {
  let address = parts[0] ?? ''
  for (const [index, value] of values.entries()) {
    const text = String(value)
    if (!address.includes('?') && (text === '' || text === '.' || text === '..')) return REFUSED
    // encodeURIComponent throws for half an emoji.
    address += encodeURIComponent(text.replace(/\p{Surrogate}/gu, '\uFFFD')) + (parts[index + 1] ?? '')
  }
  return address
}

/** Builds a query string from all `values` and the non-empty `filters`. */
export function toQuery(
  values: Record<string, string | number>,
  filters: Record<string, string | undefined> = {},
): string {
  const query = new URLSearchParams()
  for (const [name, value] of Object.entries(values)) query.set(name, String(value))
  for (const [name, value] of Object.entries(filters)) if (value) query.set(name, value)
  return query.toString()
}

/** Returned instead of an invalid path; the HTTP client rejects the call without sending it. */
export const REFUSED = '\0'
export const isRefused = (address: string): boolean => address.includes(REFUSED)
