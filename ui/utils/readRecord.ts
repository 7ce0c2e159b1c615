/** A record that comes as an object or as its JSON text; anything else is none. */
export function findRecord(value: unknown): Record<string, unknown> | undefined {
  try {
    const record: unknown = typeof value === 'string' ? JSON.parse(value) : value
    return typeof record === 'object' && record !== null && !Array.isArray(record) ? { ...record } : undefined
  } catch {
    return undefined // a text like any other
  }
}

/** The fields of such a record; anything else has none. */
export const readRecord = (value: unknown): Record<string, unknown> => findRecord(value) ?? {}

/** A field of it that is to be a text; anything else counts as none. */
export const readText = (value: unknown): string => (typeof value === 'string' ? value : '')
