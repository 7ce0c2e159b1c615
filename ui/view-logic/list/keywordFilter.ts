import { match } from 'pinyin-pro'

// A list is filtered anew whenever anything in it changes, and its labels mostly stay the same.
let matches = new Map<string, boolean>()
let matched = ''

function isMatch(label: string, keyword: string): boolean {
  if (keyword !== matched) matches = new Map()
  matched = keyword
  const known = matches.get(label)
  if (known !== undefined) return known
  const found = match(label, keyword, { continuous: true, v: true }) !== null
  matches.set(label, found)
  return found
}

/** The items whose label holds the keyword, as it stands or in the pinyin of its characters. */
export function keywordFilter<T>(
  items: readonly T[],
  keyword: string,
  getLabel: (item: T) => string | null | undefined = (item) => (item as { name?: string }).name,
): readonly T[] {
  if (!keyword.trim()) return items
  return items.filter((item) => isMatch(getLabel(item) ?? '', keyword))
}
