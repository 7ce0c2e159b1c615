/** The parts of the chat store that are stored locally: maps by chat id whose entries are replaced, never changed. */

const isText = (value: unknown): boolean => typeof value === 'string'

const IS_ENTRY: Readonly<Record<string, (entry: unknown) => boolean>> = {
  chatLastTime: Number.isFinite,
  chatLastMessage: isText,
  chatUnreadId: (entry) => Array.isArray(entry) && entry.every(isText),
}

/** Drops invalid entries. */
export const validateMaps = (kept: Record<string, unknown>): Record<string, unknown> =>
  Object.fromEntries(
    Object.entries(IS_ENTRY).map(([field, isEntry]) => {
      const entries = Object.entries(kept[field] ?? {})
      return [field, Object.fromEntries(entries.filter(([, entry]) => isEntry(entry)))]
    }),
  )

/** Escapes characters beyond Latin-1: a single one would double the size of the whole text in the storage. */
const toJson = (value: unknown): string =>
  JSON.stringify(value).replace(/[^\0-\xff]/g, (unit) => `\\u${unit.charCodeAt(0).toString(16).padStart(4, '0')}`)

const listJson = new WeakMap<object, string>()

/** Caches the text of unread lists: there may be hundreds of thousands of ids, and most lists don't change. */
function cachedListJson(list: object): string {
  const text = listJson.get(list) ?? toJson(list)
  listJson.set(list, text)
  return text
}

const mapToJson = (map: object): string =>
  `{${Object.entries(map)
    .map(([chatId, entry]) => `${toJson(chatId)}:${typeof entry === 'object' ? cachedListJson(entry) : toJson(entry)}`)
    .join()}}`

/** Faster equivalent of `JSON.stringify` for these maps. */
export const serializeMaps = (kept: Record<string, unknown>): string =>
  `{${Object.entries(kept)
    .map(([field, map]) => `${toJson(field)}:${mapToJson(map as object)}`)
    .join()}}`
