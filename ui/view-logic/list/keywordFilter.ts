import { match } from 'pinyin-pro'

/** The items whose label holds the keyword, as it stands or in the pinyin of its characters. */
export function keywordFilter<T>(
  items: readonly T[],
  keyword: string,
  getLabel: (item: T) => string | null | undefined = (item) => (item as { name?: string }).name,
): T[] {
  if (!keyword.trim()) return [...items]
  return items.filter((item) => match(getLabel(item) ?? '', keyword, { continuous: true, v: true }) !== null)
}
