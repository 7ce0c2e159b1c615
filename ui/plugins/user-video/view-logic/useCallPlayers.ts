import { type Room, Track } from 'livekit-client'
import { onScopeDispose, type ShallowRef, shallowRef, watch } from 'vue'
import { play, release } from '@/view-logic/media/players'
import { useUserVideoStore } from '../store/userVideoStore'

/** The video elements that `VideoCallShell` exposes. */
export interface CallPlayers {
  mainVideo: HTMLVideoElement | null
  localVideo: HTMLVideoElement | null
}

/** Plays the peer's microphone, and the peer's camera unless it is muted. */
function attachRemoteTracksToMainVideo(
  mainVideo: HTMLVideoElement,
  { remoteParticipants }: Room,
  speaker?: string,
): void {
  const publications = [...remoteParticipants.values()].flatMap((peer) => [...peer.trackPublications.values()])
  const voice = publications.findLast(({ kind }) => kind === Track.Kind.Audio)
  const picture = publications.findLast(({ source, isMuted }) => source === Track.Source.Camera && !isMuted)
  play(mainVideo, [voice?.track?.mediaStreamTrack, picture?.track?.mediaStreamTrack], speaker)
}

/** Shows the user's own camera unless it is muted. */
function attachLocalCameraToElement(localVideo: HTMLVideoElement, { localParticipant }: Room): void {
  const camera = localParticipant.getTrackPublication(Track.Source.Camera)
  play(localVideo, [camera?.isMuted ? undefined : camera?.track?.mediaStreamTrack])
}

/** Attaches the tracks of the call to the video elements of its frame. */
export function useCallPlayers(room: ShallowRef<Room | undefined>) {
  const store = useUserVideoStore()
  const players = shallowRef<CallPlayers | null>(null)

  function syncMediaToElements(): void {
    const { mainVideo, localVideo } = players.value ?? {}
    if (!room.value) return
    if (mainVideo) attachRemoteTracksToMainVideo(mainVideo, room.value, store.activeDeviceIds.audioOutput)
    if (localVideo) attachLocalCameraToElement(localVideo, room.value)
  }

  // The small video element unmounts when the call falls back to audio.
  watch(
    [() => players.value?.localVideo, () => store.videoDeviceChangeCounter, () => store.activeDeviceIds.audioOutput],
    syncMediaToElements,
    { flush: 'post' },
  )
  onScopeDispose(() => release(players.value?.mainVideo, players.value?.localVideo))
  return { players, syncMediaToElements }
}
