/** Accepts an object or its JSON text; returns undefined for anything else. */
export function findRecord(value: unknown): Record<string, unknown> | undefined {
  try {
    const record: unknown = typeof value === 'string' ? JSON.parse(value) : value
    return typeof record === 'object' && record !== null && !Array.isArray(record) ? { ...record } : undefined
  } catch {
    return undefined // not JSON
  }
}

/** Like `findRecord`, but returns an empty object for anything else. */
export const readRecord = (value: unknown): Record<string, unknown> => findRecord(value) ?? {}

/** Returns '' for anything but a text. */
export const readText = (value: unknown): string => (typeof value === 'string' ? value : '')
