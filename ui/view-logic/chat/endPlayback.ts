import { leaveFullscreen } from './useChatVideoFullscreen'
import { stopVoices } from './useVoice'

/** Whoever rings or speaks is neither talked over by what was recorded nor hidden by a film that fills the window. */
export async function endPlayback(): Promise<void> {
  stopVoices()
  for (const player of document.querySelectorAll('video')) {
    // The others show people who are there.
    if (!player.srcObject) player.pause()
  }
  await leaveFullscreen()
  for (const film of document.querySelectorAll<HTMLDialogElement>('dialog:modal')) film.requestClose()
}
