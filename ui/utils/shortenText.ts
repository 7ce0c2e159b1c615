/** Characters as readers see them; in older browsers an emoji that is joined from several counts as several. */
function* charactersOf(text: string): Generator<string> {
  if (!('Segmenter' in Intl)) yield* text
  else for (const { segment } of new Intl.Segmenter().segment(text)) yield segment
}

/** Cuts a longer text after at most `length` UTF-16 units, never within a character, and adds "…". */
export function shortenText(text: string, length: number): string {
  if (text.length <= length) return text
  let start = ''
  for (const character of charactersOf(text)) {
    if (start.length + character.length > length) break
    start += character
  }
  return `${start}…`
}
