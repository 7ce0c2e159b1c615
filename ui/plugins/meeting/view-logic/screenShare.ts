import { type LocalParticipant, type Room, Track } from 'livekit-client'

/** Constraints for capturing a window or screen. Electron only: browsers do not support them. */
interface DesktopSource {
  mandatory: Record<string, string | number>
}

const SCREEN = [Track.Source.ScreenShare, Track.Source.ScreenShareAudio]
const ENCODING = { maxBitrate: 8_000_000, maxFramerate: 25, priority: 'high' } as const

const buildScreenShareConstraints = (sourceId: string, withAudio: boolean): MediaStreamConstraints => {
  const source = { chromeMediaSource: 'desktop', chromeMediaSourceId: sourceId }
  const video: DesktopSource = { mandatory: { ...source, maxWidth: 2560, maxHeight: 1440 } }
  const audio: DesktopSource | false = withAudio && { mandatory: source }
  return { video: { ...video, cursor: 'never' }, audio } as MediaStreamConstraints
}

/** Captures a source with its audio, or without if the source or the system provides none. */
export const createScreenShareStream = (sourceId: string): Promise<MediaStream> =>
  navigator.mediaDevices.getUserMedia(buildScreenShareConstraints(sourceId, true)).catch((error: unknown) => {
    console.warn('Captured without sound:', error)
    return navigator.mediaDevices.getUserMedia(buildScreenShareConstraints(sourceId, false))
  })

export const stopMediaStreamTracks = (stream: MediaStream | undefined): void => {
  for (const track of stream?.getTracks() ?? []) track.stop()
}

const publishAudio = (participant: LocalParticipant, track: MediaStreamTrack): Promise<unknown> =>
  participant.publishTrack(track, { name: 'screen-audio', source: Track.Source.ScreenShareAudio })

/** Publishes a captured screen, optionally with its audio. */
export async function publishScreenShareTracks(
  { localParticipant }: Room,
  stream: MediaStream,
  withAudio: boolean,
): Promise<void> {
  await Promise.all([
    ...stream.getVideoTracks().map((track) =>
      localParticipant.publishTrack(track, {
        name: 'screen',
        source: Track.Source.ScreenShare,
        screenShareEncoding: ENCODING,
      }),
    ),
    ...(withAudio ? stream.getAudioTracks().map((track) => publishAudio(localParticipant, track)) : []),
  ])
}

/** Unpublishes the shared screen and its audio. */
export async function unpublishScreenShareTracks({ localParticipant }: Room): Promise<void> {
  const tracks = SCREEN.flatMap((source) => localParticipant.getTrackPublication(source)?.track ?? [])
  await Promise.all(tracks.map((track) => localParticipant.unpublishTrack(track)))
}

/** Switches the audio of the shared screen on or off. Returns false if the capture has no audio. */
export async function setScreenShareAudioEnabled(
  { localParticipant }: Room,
  stream: MediaStream,
  isOn: boolean,
): Promise<boolean> {
  const [track] = stream.getAudioTracks()
  if (!track) return false
  const published = localParticipant.getTrackPublication(Track.Source.ScreenShareAudio)?.track
  if (published) await (isOn ? published.unmute() : published.mute())
  else if (isOn) await publishAudio(localParticipant, track)
  return true
}
