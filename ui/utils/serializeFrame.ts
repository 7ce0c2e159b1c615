const LOCAL_FIELDS: ReadonlySet<string> = new Set(['mine', 'localStatus'])

/** Serializes a frame without the local fields of its messages, also inside quotes and merged forwards. */
export const serializeFrame = (code: string, message?: unknown): string =>
  JSON.stringify({ code, message }, (field, value) => (LOCAL_FIELDS.has(field) ? undefined : value))
