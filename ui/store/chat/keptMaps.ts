/** What of the chats outlives a restart: maps by chat, whose entries are replaced and never changed in place. */

const isText = (value: unknown): boolean => typeof value === 'string'

const IS_ENTRY: Readonly<Record<string, (entry: unknown) => boolean>> = {
  chatLastTime: Number.isFinite,
  chatLastMessage: isText,
  chatUnreadId: (entry) => Array.isArray(entry) && entry.every(isText),
}

/** Leaves out what no view could show. */
export const checkKept = (kept: Record<string, unknown>): Record<string, unknown> =>
  Object.fromEntries(
    Object.entries(IS_ENTRY).map(([field, isEntry]) => {
      const entries = Object.entries(kept[field] ?? {})
      return [field, Object.fromEntries(entries.filter(([, entry]) => isEntry(entry)))]
    }),
  )

/** In one byte per character: a single Chinese word would double what all of it takes in the storage. */
const spell = (value: unknown): string =>
  JSON.stringify(value).replace(/[^\0-\xff]/g, (unit) => `\\u${unit.charCodeAt(0).toString(16).padStart(4, '0')}`)

const spelledLists = new WeakMap<object, string>()

/** Thousands of chats can hold hundreds of thousands of unread ids: only lists that are new are spelled out. */
function spellList(list: object): string {
  const text = spelledLists.get(list) ?? spell(list)
  spelledLists.set(list, text)
  return text
}

const spellMap = (map: object): string =>
  `{${Object.entries(map)
    .map(([chatId, entry]) => `${spell(chatId)}:${typeof entry === 'object' ? spellList(entry) : spell(entry)}`)
    .join()}}`

/** The same as `JSON.stringify`, in a fraction of its time. */
export const spellKept = (kept: Record<string, unknown>): string =>
  `{${Object.entries(kept)
    .map(([field, map]) => `${spell(field)}:${spellMap(map as object)}`)
    .join()}}`
