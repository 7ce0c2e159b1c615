import { match } from 'pinyin-pro'

let latest = ''
/** Which labels the latest keyword is found in: a list is filtered again with every message that moves a row. */
let known = new Map<string, boolean>()

/** Whether the label holds the keyword, as it stands or in the pinyin of its characters. */
export function isFoundIn(label: string, keyword: string): boolean {
  if (keyword !== latest) {
    // Where a keyword is not found, a longer one isn't either.
    const isLonger = latest !== '' && keyword.startsWith(latest)
    known = new Map(isLonger ? [...known].filter(([, isFound]) => !isFound) : [])
    latest = keyword
  }
  let isFound = known.get(label)
  if (isFound === undefined) {
    isFound = match(label, keyword, { continuous: true, v: true }) !== null
    known.set(label, isFound)
  }
  return isFound
}

/** The items whose label holds the keyword. Thousands of them take `useKeywordSearch`. */
export function keywordFilter<T>(
  items: readonly T[],
  keyword: string,
  getLabel: (item: T) => string | null | undefined = (item) => (item as { name?: string }).name,
): readonly T[] {
  if (!keyword.trim()) return items
  return items.filter((item) => isFoundIn(getLabel(item) ?? '', keyword))
}
