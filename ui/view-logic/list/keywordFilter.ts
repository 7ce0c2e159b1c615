import { match } from 'pinyin-pro'

let latest = ''
/** Results for the latest keyword by label: lists are filtered again with every new message. */
let known = new Map<string, boolean>()

/** Returns true if the label contains the keyword, as text or in pinyin. */
export function containsKeyword(label: string, keyword: string): boolean {
  if (keyword !== latest) {
    // A label without the shorter keyword doesn't contain the longer one.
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

/** Returns the items whose label contains the keyword. For thousands of items use `useKeywordSearch`. */
export function keywordFilter<T>(
  items: readonly T[],
  keyword: string,
  getLabel: (item: T) => string | null | undefined = (item) => (item as { name?: string }).name,
): readonly T[] {
  if (!keyword.trim()) return items
  return items.filter((item) => containsKeyword(getLabel(item) ?? '', keyword))
}
