/** The fields of a record that comes as an object or as its JSON text; anything else has none. */
export function readRecord(value: unknown): Record<string, unknown> {
  try {
    const record: unknown = typeof value === 'string' ? JSON.parse(value) : value
    return typeof record === 'object' && record !== null && !Array.isArray(record) ? { ...record } : {}
  } catch {
    return {} // a text like any other
  }
}
