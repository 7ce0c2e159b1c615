import { isPicture } from './boxContent'
import type { Span } from './boxEditing'

/** Knows, while the user types on, what of a box's content has already been sent. */
export class SentParts {
  /** In order, and without the pictures, which no text message takes along. */
  spans: Span[]

  constructor(private places: readonly string[]) {
    const pictures = places.flatMap((place, index) => (isPicture(place) ? [index] : []))
    const starts = [0, ...pictures.map((index) => index + 1)]
    this.spans = starts.map((start, index): Span => [start, pictures[index] ?? places.length]).filter(isFilled)
  }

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

const isFilled = ([from, to]: Span): boolean => from < to
