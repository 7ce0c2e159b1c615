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
  /** In which a camera sends its picture. */
  sizes: VideoPreset[]
  /** A muted microphone is let go, and takes a moment to open again. */
  releasesMuted?: boolean
  /** Ends the room, whatever stage it has reached. */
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
    // The library also takes a click on a mail address for the end of the page.
    disconnectOnPageLeave: false,
  })
  warnOfLostDevices(room)
  signal.addEventListener('abort', () => void room.disconnect(), { once: true })
  await room.connect(address, token)
  signal.throwIfAborted()
  return room
}

/**
 * Switches a microphone or camera on that was not on before. The library would keep one that opens after the room has
 * been left, and wait with it for a new link.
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

/** Switches a microphone or camera on or off, whether or not it has been on before. */
export async function switchDevice(room: Room, kind: 'audio' | 'video', isOn: boolean): Promise<void> {
  const source = kind === 'audio' ? Track.Source.Microphone : Track.Source.Camera
  const track = room.localParticipant.getTrackPublication(source)?.track
  if (!track) return isOn ? publishDevice(room, kind) : undefined
  await (isOn ? track.unmute() : track.mute())
  // One that opens again after the room has been left would stay open.
  if (room.state === ConnectionState.Disconnected) track.stop()
}
