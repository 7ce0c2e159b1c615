import type { Room, RoomEvent, Track } from 'livekit-client'

export interface MediaToggles {
  isMicrophoneEnabled: boolean
  isCameraEnabled: boolean
}

// Every start loads this file, so it knows the media library by its types alone.
const [MICROPHONE, CAMERA] = ['microphone', 'camera'] as [Track.Source.Microphone, Track.Source.Camera]
const CHANGES = ['localTrackPublished', 'localTrackUnpublished', 'trackMuted', 'trackUnmuted'] as RoomEvent[]

/** A device that has not been switched on yet counts as on: the call is about to do it. */
export function readLocalMediaToggleState({ localParticipant }: Room): MediaToggles {
  const isOn = (source: Track.Source): boolean => {
    const publication = localParticipant?.getTrackPublication(source)
    return !publication || (!publication.isMuted && !!publication.track)
  }
  return { isMicrophoneEnabled: isOn(MICROPHONE), isCameraEnabled: isOn(CAMERA) }
}

/** Tells how microphone and camera stand, now and whenever that changes; the result ends it. */
export function bindRoomMediaToggleSync(room: Room, tell: (toggles: MediaToggles) => void): () => void {
  const read = (): void => tell(readLocalMediaToggleState(room))
  for (const change of CHANGES) room.on(change, read)
  read()
  return () => {
    for (const change of CHANGES) room.off(change, read)
  }
}
