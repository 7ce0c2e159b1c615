const LOCAL_FIELDS: ReadonlySet<string> = new Set(['mine', 'localStatus'])

/** The text of a frame. What only this client knows of a message stays here, also inside quotes and bundles. */
export const serializeFrame = (code: string, message?: unknown): string =>
  JSON.stringify({ code, message }, (field, value) => (LOCAL_FIELDS.has(field) ? undefined : value))
