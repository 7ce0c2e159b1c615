/** Cuts a longer text after at most `length` UTF-16 units, never within a character, and adds "…". */
export function shortenText(text: string, length: number): string {
  if (text.length <= length) return text
  let start = ''
  for (const { segment } of new Intl.Segmenter().segment(text)) {
    if (start.length + segment.length > length) break
    start += segment
  }
  return `${start}…`
}
