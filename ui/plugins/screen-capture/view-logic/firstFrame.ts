import { promiseTimeout } from '@vueuse/core'
import { hookTranslate } from '@/locales'

/** Wider than any screen: streams are scaled down to this width, never up. */
const MAX_WIDTH = 10_000
const TIMEOUT_MS = 3000

/** Captures the current content of a screen from a live stream. */
export async function firstFrame(sourceId: string): Promise<string> {
  const screen = { chromeMediaSource: 'desktop', chromeMediaSourceId: sourceId, minWidth: MAX_WIDTH }
  try {
    // Electron's own constraints: the standard ones cannot name a source.
    const video = { mandatory: screen } as MediaTrackConstraints
    const stream = await navigator.mediaDevices.getUserMedia({ audio: false, video })
    const player = document.createElement('video')
    player.srcObject = stream
    // Browsers play unmuted media only after a click.
    player.muted = true
    try {
      await Promise.race([player.play(), promiseTimeout(TIMEOUT_MS, true, 'no frame')])
      return drawFrame(player)
    } finally {
      for (const track of stream.getTracks()) track.stop()
    }
  } catch (error) {
    throw new Error(hookTranslate('plugins.screenCapture.win32.errors.mediaStreamFailed'), { cause: error })
  }
}

function drawFrame(player: HTMLVideoElement): string {
  const canvas = document.createElement('canvas')
  canvas.width = player.videoWidth
  canvas.height = player.videoHeight
  canvas.getContext('2d')?.drawImage(player, 0, 0)
  return canvas.toDataURL()
}
