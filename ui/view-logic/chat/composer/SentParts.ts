import { isPicture } from './boxContent'
import type { Span } from './boxEditing'

/** Knows, while the user types on, what of a box's content has already been sent. */
export class SentParts {
  constructor(
    private places: readonly string[],
    /** In order. */
    public spans = findTexts(places),
  ) {}

  /** Takes note of one edit; true when there was one. */
  follow(places: readonly string[]): boolean {
    const before = this.places
    const shorter = Math.min(before.length, places.length)
    let start = 0
    while (start < shorter && before[start] === places[start]) start += 1
    let same = 0
    while (same < shorter - start && before[before.length - 1 - same] === places[places.length - 1 - same]) same += 1

    const end = before.length - same
    const growth = places.length - before.length
    if (start === end && !growth) return false
    this.places = places
    this.spans = this.spans
      .flatMap(([from, to]): Span[] => [
        [from, Math.min(to, start)],
        [Math.max(from, end) + growth, to + growth],
      ])
      .filter(isFilled)
    return true
  }
}

/** Everything but the pictures, which no text message takes along. */
function findTexts(places: readonly string[]): Span[] {
  const pictures = places.flatMap((place, index) => (isPicture(place) ? [index] : []))
  const starts = [0, ...pictures.map((index) => index + 1)]
  return starts.map((start, index): Span => [start, pictures[index] ?? places.length]).filter(isFilled)
}

/** A text at the start of a content; nothing when that begins otherwise. */
export function findStart(places: readonly string[], text: string): Span[] {
  let rest = text
  let end = 0
  for (; end < places.length && rest; end += 1) {
    const place = places[end] ?? ''
    if (!rest.startsWith(place)) return []
    rest = rest.slice(place.length)
  }
  return rest ? [] : [[0, end]]
}

const isFilled = ([from, to]: Span): boolean => from < to
