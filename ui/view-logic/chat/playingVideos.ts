import { shallowReactive, watch } from 'vue'

/** Ids of messages whose video is playing. Their rows stay rendered: playback would end when they unmount. */
export const playingVideos = shallowReactive(new Set<string>())

/** Call it in the component of a video. */
export function usePlayingVideo(messageId: () => string, isWatched: () => boolean): void {
  watch(
    () => (isWatched() ? messageId() : ''),
    (id, _, onCleanup) => {
      if (!id) return
      playingVideos.add(id)
      onCleanup(() => playingVideos.delete(id))
    },
  )
}
