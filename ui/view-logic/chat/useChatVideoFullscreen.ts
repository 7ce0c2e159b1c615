import { nextTick, ref, shallowRef } from 'vue'

/** What older engines offer for films alone. */
interface PrefixedVideo {
  webkitEnterFullscreen?(): void
  webkitSetPresentationMode?(mode: 'fullscreen'): void
}

/** Tells whether the element fills the screen now. */
async function requestElementFullscreen(element: HTMLElement & PrefixedVideo): Promise<boolean> {
  try {
    await element.requestFullscreen()
    return !!document.fullscreenElement
  } catch {
    // Refused or unknown; the film may have a way of its own.
  }
  try {
    if (element.webkitEnterFullscreen) element.webkitEnterFullscreen()
    else if (element.webkitSetPresentationMode) element.webkitSetPresentationMode('fullscreen')
    else return false
    return true
  } catch {
    return false
  }
}

export const leaveFullscreen = async (): Promise<void> => {
  // A refusal leaves the screen as it is, which the user can end too.
  if (document.fullscreenElement) await document.exitFullscreen().catch(() => undefined)
}

const EMPTY = { src: '', mimeType: '', currentTime: 0, playing: false }

/** A large player over the whole page for the film of one bubble, on the full screen where that is allowed. */
export function useChatVideoFullscreen() {
  const isTheaterOpen = ref(false)
  const theaterPlayer = shallowRef<HTMLVideoElement | null>(null)
  const theater = shallowRef(EMPTY)

  function resume(player: HTMLVideoElement): void {
    player.currentTime = theater.value.currentTime
    // The browser may insist that the user starts it.
    if (theater.value.playing) player.play().catch(() => undefined)
  }

  async function enterFullscreen(inline: HTMLVideoElement, src: string, mimeType: string): Promise<void> {
    if (!src) return
    theater.value = { src, mimeType, currentTime: inline.currentTime, playing: !inline.paused }
    inline.pause()
    isTheaterOpen.value = true
    await nextTick()
    const player = theaterPlayer.value
    if (!player) return
    if (player.readyState >= HTMLMediaElement.HAVE_METADATA) resume(player)
    else player.addEventListener('loadedmetadata', () => resume(player), { once: true })
    await requestElementFullscreen(player)
  }

  async function closeTheater(): Promise<void> {
    await leaveFullscreen()
    isTheaterOpen.value = false
    theater.value = EMPTY
  }

  return { isTheaterOpen, theaterPlayer, theater, enterFullscreen, closeTheater }
}
