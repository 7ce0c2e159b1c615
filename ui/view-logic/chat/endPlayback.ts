import { leaveFullscreen } from './useChatVideoFullscreen'
import { stopVoices } from './useVoice'

/** Stops voice messages and videos when a call or meeting starts, and leaves full screen. */
export async function endPlayback(): Promise<void> {
  stopVoices()
  for (const player of document.querySelectorAll('video')) {
    // Skip live streams of calls and meetings.
    if (!player.srcObject) player.pause()
  }
  await leaveFullscreen()
  for (const film of document.querySelectorAll<HTMLDialogElement>('dialog:modal')) film.requestClose()
}
