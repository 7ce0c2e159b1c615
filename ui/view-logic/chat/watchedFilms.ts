import { shallowReactive, watch } from 'vue'

/** Messages with a film that is being watched. Their rows stay in the page, whatever arrives: a film ends with its row. */
export const watchedFilms = shallowReactive(new Set<string>())

/** For the view of a film. */
export function useWatchedFilm(messageId: () => string, isWatched: () => boolean): void {
  watch(
    () => (isWatched() ? messageId() : ''),
    (id, _, onCleanup) => {
      if (!id) return
      watchedFilms.add(id)
      onCleanup(() => watchedFilms.delete(id))
    },
  )
}
