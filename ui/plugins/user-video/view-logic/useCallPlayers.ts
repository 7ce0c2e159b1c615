import { type Room, Track } from 'livekit-client'
import { onScopeDispose, type ShallowRef, shallowRef, watch } from 'vue'
import { play, release } from '@/view-logic/media/players'
import { useUserVideoStore } from '../store/userVideoStore'

/** What the frame of a call lets its view reach. */
export interface CallPlayers {
  mainVideo: HTMLVideoElement | null
  localVideo: HTMLVideoElement | null
}

/** The other side's voice, and its picture while its camera is on. */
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

/** The own picture while the camera is on. */
function attachLocalCameraToElement(localVideo: HTMLVideoElement, { localParticipant }: Room): void {
  const camera = localParticipant.getTrackPublication(Track.Source.Camera)
  play(localVideo, [camera?.isMuted ? undefined : camera?.track?.mediaStreamTrack])
}

/** Keeps both pictures and the voice of a call where the frame shows and plays them. */
export function useCallPlayers(room: ShallowRef<Room | undefined>) {
  const store = useUserVideoStore()
  const players = shallowRef<CallPlayers | null>(null)

  function syncMediaToElements(): void {
    const { mainVideo, localVideo } = players.value ?? {}
    if (!room.value) return
    if (mainVideo) attachRemoteTracksToMainVideo(mainVideo, room.value, store.activeDeviceIds.audioOutput)
    if (localVideo) attachLocalCameraToElement(localVideo, room.value)
  }

  // The own picture comes and goes with the camera.
  watch(
    [() => players.value?.localVideo, () => store.videoDeviceChangeCounter, () => store.activeDeviceIds.audioOutput],
    syncMediaToElements,
    { flush: 'post' },
  )
  onScopeDispose(() => release(players.value?.mainVideo, players.value?.localVideo))
  return { players, syncMediaToElements }
}
