import { nextTick, ref, shallowRef } from 'vue'

/** Older full screen methods that exist only on videos. */
interface PrefixedVideo {
  webkitEnterFullscreen?(): void
  webkitSetPresentationMode?(mode: 'fullscreen'): void
}

/** Returns true if the element is in full screen. */
async function requestElementFullscreen(element: HTMLElement & PrefixedVideo): Promise<boolean> {
  try {
    await element.requestFullscreen()
    return !!document.fullscreenElement
  } catch {
    // Refused or not supported: try the older methods.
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
  // If the browser refuses, the user can still leave full screen.
  if (document.fullscreenElement) await document.exitFullscreen().catch(() => undefined)
}

const EMPTY = { src: '', mimeType: '', currentTime: 0, playing: false }

/** Shows a video in a large player over the page, in full screen if the browser allows it. */
export function useChatVideoFullscreen() {
  const isTheaterOpen = ref(false)
  const theaterPlayer = shallowRef<HTMLVideoElement | null>(null)
  const theater = shallowRef(EMPTY)

  function resume(player: HTMLVideoElement): void {
    player.currentTime = theater.value.currentTime
    // The browser may refuse to play without a click.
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
