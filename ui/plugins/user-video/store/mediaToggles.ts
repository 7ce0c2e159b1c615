import type { Room, RoomEvent, Track } from 'livekit-client'

export interface MediaToggles {
  isMicrophoneEnabled: boolean
  isCameraEnabled: boolean
}

// Loaded at startup: import only types from the media library, which is large.
const [MICROPHONE, CAMERA] = ['microphone', 'camera'] as [Track.Source.Microphone, Track.Source.Camera]
const CHANGES = ['localTrackPublished', 'localTrackUnpublished', 'trackMuted', 'trackUnmuted'] as RoomEvent[]

/** A device that is not published yet counts as on, because the call is about to switch it on. */
export function readLocalMediaToggleState({ localParticipant }: Room): MediaToggles {
  const isOn = (source: Track.Source): boolean => {
    const publication = localParticipant?.getTrackPublication(source)
    return !publication || (!publication.isMuted && !!publication.track)
  }
  return { isMicrophoneEnabled: isOn(MICROPHONE), isCameraEnabled: isOn(CAMERA) }
}

/** Calls `update` with the state of microphone and camera, now and after every change. Returns a function to stop. */
export function bindRoomMediaToggleSync(room: Room, update: (toggles: MediaToggles) => void): () => void {
  const read = (): void => update(readLocalMediaToggleState(room))
  for (const change of CHANGES) room.on(change, read)
  read()
  return () => {
    for (const change of CHANGES) room.off(change, read)
  }
}
