import { promiseTimeout } from '@vueuse/core'
import { hookTranslate } from '@/locales'

/** Wider than any screen: a narrower stream would be scaled down to the wish, and none is ever scaled up. */
const WISHED_WIDTH = 10_000
const PATIENCE_MS = 3000

/** What a screen shows now, taken from a live stream of it. */
export async function firstFrame(sourceId: string): Promise<string> {
  const screen = { chromeMediaSource: 'desktop', chromeMediaSourceId: sourceId, minWidth: WISHED_WIDTH }
  try {
    // The standard has no word for a source that the host has chosen.
    const video = { mandatory: screen } as MediaTrackConstraints
    const stream = await navigator.mediaDevices.getUserMedia({ audio: false, video })
    const player = document.createElement('video')
    player.srcObject = stream
    // With a sound it would have to wait for a click.
    player.muted = true
    try {
      await Promise.race([player.play(), promiseTimeout(PATIENCE_MS, true, 'no frame')])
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
