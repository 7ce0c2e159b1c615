import {
  ConnectionState,
  LogLevel,
  Room,
  RoomEvent,
  setLogLevel,
  Track,
  TrackEvent,
  type VideoPreset,
  VideoPresets,
} from 'livekit-client'
import { messageWarning } from '@/constants/toasts'
import { hookTranslate } from '@/locales'

setLogLevel(LogLevel.warn)

interface MediaRoomEntry {
  address: string
  token: string
  /** The resolutions in which the camera is published. */
  sizes: VideoPreset[]
  /** Releases the microphone while it is muted. Unmuting then takes a moment. */
  releasesMuted?: boolean
  /** Leaves the room when it aborts, or stops entering it. */
  signal: AbortSignal
}

/** The library replaces a device that is unplugged; if no other opens, it mutes the track. */
function warnOfLostDevices(room: Room): void {
  room.on(RoomEvent.LocalTrackPublished, ({ track, source }) => {
    let unplugged: MediaStreamTrack | undefined
    track?.on(TrackEvent.Ended, () => {
      unplugged = track.mediaStreamTrack
    })
    track?.on(TrackEvent.Muted, () => {
      if (track.mediaStreamTrack !== unplugged) return
      const device = source === Track.Source.Microphone ? 'audio' : 'video'
      messageWarning(hookTranslate(`plugins.meeting.store.${device}DeviceMissing`))
    })
  })
}

/** Enters the media room of a call or meeting. */
export async function enterMediaRoom({ address, token, sizes, releasesMuted, signal }: MediaRoomEntry): Promise<Room> {
  signal.throwIfAborted()
  const room = new Room({
    audioCaptureDefaults: { echoCancellation: true, noiseSuppression: true, autoGainControl: true },
    videoCaptureDefaults: { resolution: VideoPresets.h720.resolution },
    publishDefaults: { videoSimulcastLayers: sizes, stopMicTrackOnMute: releasesMuted },
    // The library would also disconnect on "beforeunload", which a click on a mailto link fires.
    disconnectOnPageLeave: false,
  })
  warnOfLostDevices(room)
  signal.addEventListener('abort', () => void room.disconnect(), { once: true })
  await room.connect(address, token)
  signal.throwIfAborted()
  return room
}

/**
 * Opens and publishes a microphone or camera. A device that opens only after the room was left is closed again: the
 * library would keep it open and wait for a new connection.
 */
export async function publishDevice(room: Room, kind: 'audio' | 'video'): Promise<void> {
  const tracks = await room.localParticipant.createTracks({ [kind]: true })
  const stop = (): void => {
    for (const track of tracks) track.stop()
  }
  room.once(RoomEvent.Disconnected, stop)
  try {
    if (room.state === ConnectionState.Disconnected) throw new Error('The media room has been left')
    await Promise.all(tracks.map((track) => room.localParticipant.publishTrack(track)))
  } catch (error) {
    stop()
    throw error
  } finally {
    room.off(RoomEvent.Disconnected, stop)
  }
}

/** Switches a microphone or camera on or off, and publishes it when it is first switched on. */
export async function switchDevice(room: Room, kind: 'audio' | 'video', isOn: boolean): Promise<void> {
  const source = kind === 'audio' ? Track.Source.Microphone : Track.Source.Camera
  const track = room.localParticipant.getTrackPublication(source)?.track
  if (!track) return isOn ? publishDevice(room, kind) : undefined
  await (isOn ? track.unmute() : track.mute())
  // A device that reopens only after the room was left would stay open.
  if (room.state === ConnectionState.Disconnected) track.stop()
}
