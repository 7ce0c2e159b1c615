import { isPicture } from './boxContent'
import type { Span } from './boxEditing'

/** Tracks which parts of the message box have been sent, while the user goes on typing. */
export class SentParts {
  constructor(
    private places: readonly string[],
    /** The sent parts, in order. */
    public spans = findTexts(places),
  ) {}

  /** Returns true if there is other text besides the sent parts. */
  get hasMore(): boolean {
    const isSent = (at: number): boolean => this.spans.some(([from, to]) => from <= at && at < to)
    return this.places.some((place, at) => !isSent(at) && place.trim() !== '')
  }

  /**
   * Updates the sent parts after an edit. Returns false if nothing has changed. The caret is behind what was typed: it tells
   * which of several equal characters is the new one.
   */
  follow(places: readonly string[], caret = places.length): boolean {
    const before = this.places
    const shorter = Math.min(before.length, places.length)
    let start = 0
    while (start < shorter && before[start] === places[start]) start += 1
    let same = 0
    while (same < shorter - start && before[before.length - 1 - same] === places[places.length - 1 - same]) same += 1

    let end = before.length - same
    const growth = places.length - before.length
    if (start === end && !growth) return false
    const canMoveBack = () => before[start - 1] === before[end - 1] && places[start - 1] === places[end + growth - 1]
    while (end + growth > caret && start > 0 && canMoveBack()) {
      start -= 1
      end -= 1
    }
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

/** Everything except pictures: they aren't sent with a text. */
function findTexts(places: readonly string[]): Span[] {
  const pictures = places.flatMap((place, index) => (isPicture(place) ? [index] : []))
  const starts = [0, ...pictures.map((index) => index + 1)]
  return starts.map((start, index): Span => [start, pictures[index] ?? places.length]).filter(isFilled)
}

/** The first place of a text in the content; empty if it isn't there. */
export function findText(places: readonly string[], text: string): Span[] {
  for (let start = 0; start < places.length; start += 1) {
    let rest = text
    let end = start
    for (let place = places[end]; rest && place && rest.startsWith(place); place = places[end]) {
      rest = rest.slice(place.length)
      end += 1
    }
    if (!rest) return [[start, end]]
  }
  return []
}

const isFilled = ([from, to]: Span): boolean => from < to
