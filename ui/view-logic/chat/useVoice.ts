import { computed, shallowReactive } from 'vue'

/** By message id. They are kept outside the components, which unmount when the user scrolls away. */
const playing = shallowReactive(new Map<string, HTMLAudioElement>())

const stop = (messageId: string): void => {
  playing.get(messageId)?.pause()
  playing.delete(messageId)
}

export function stopVoices(): void {
  for (const id of playing.keys()) stop(id)
}

/** Plays a voice message. Several can play at the same time. */
export function useVoice(messageId: () => string) {
  return {
    isPlaying: computed(() => playing.has(messageId())),
    stop: (): void => stop(messageId()),
    /** Rejects if the file can't be played. */
    async play(url: string): Promise<void> {
      const id = messageId()
      const audio = new Audio(url)
      audio.addEventListener('ended', () => playing.delete(id))
      playing.set(id, audio)
      try {
        await audio.play()
      } catch (error) {
        // Stopped before playback started.
        if (playing.get(id) !== audio) return
        playing.delete(id)
        throw error
      }
    },
  }
}
