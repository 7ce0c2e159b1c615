import { type Room, RoomEvent, Track } from 'livekit-client'
import { watch } from 'vue'
import { messageError, messageWarning } from '@/constants/toasts'
import { hookTranslate } from '@/locales'
import { createSerialQueue } from '@/utils/async'
import { switchDevice } from '@/view-logic/media/mediaRoom'
import { useMeetingStore } from '../store/meetingStore'
import {
  createScreenShareStream,
  publishScreenShareTracks,
  setScreenShareAudioEnabled,
  stopMediaStreamTracks,
  unpublishScreenShareTracks,
} from './screenShare'
import type { MeetingRoles } from './useMeetingRoles'

const warn = (text: string): void => messageWarning(hookTranslate(`plugins.meeting.store.${text}`))

/** Camera, microphone, shared screen and its sound. One is switched after the other, so that what is shown holds. */
export function useMeetingControls({ isLiveViewer }: MeetingRoles) {
  const store = useMeetingStore()
  const runInOrder = createSerialQueue()
  /** The screen that is captured, with a sound that may not be shared. */
  let screenShareStream: MediaStream | undefined
  let isStartingShare = false

  /** What the user sends, and what of it their own tile shows. */
  function showOwn({ localParticipant }: Room): void {
    const trackOf = (source: Track.Source): MediaStreamTrack | undefined => {
      const publication = localParticipant.getTrackPublication(source)
      return publication?.isMuted ? undefined : publication?.track?.mediaStreamTrack
    }
    const camera = trackOf(Track.Source.Camera)
    store.isVideoEnabled = !!camera
    store.isAudioEnabled = !!trackOf(Track.Source.Microphone)
    store.ownPicture = screenShareStream?.getVideoTracks()[0] ?? camera
  }

  // The library opens devices anew after a break of the link, and takes another for one that is unplugged, or none.
  watch(
    () => store.room,
    (room) => {
      const refresh = (): void => {
        if (room && store.room === room && store.isConnected && !store.isReconnecting) showOwn(room)
      }
      for (const change of [RoomEvent.Reconnected, RoomEvent.ActiveDeviceChanged, RoomEvent.TrackMuted])
        room?.on(change, refresh)
    },
    { flush: 'sync' },
  )

  /** Works in the room that the user is in when it is asked for; whatever happens after they have left changes nothing. */
  function change(work: (room: Room, isHere: () => boolean) => Promise<void>): Promise<void> {
    const { room } = store
    const isHere = (): boolean => store.room === room && store.isConnected
    return runInOrder(async () => {
      if (!room || !isHere()) return
      await work(room, isHere)
      if (isHere()) showOwn(room)
    })
  }

  /** What the user asks for. In a live meeting only one may be seen and heard. */
  const ownChange = (work: Parameters<typeof change>[0]): Promise<void> =>
    change(async (room, isHere) => {
      if (isLiveViewer.value) messageWarning(hookTranslate('plugins.meeting.index.messages.liveMainOnly'))
      else await work(room, isHere)
    })

  async function switchOn(room: Room, kind: 'audio' | 'video', isOn: boolean, isHere: () => boolean): Promise<void> {
    try {
      await switchDevice(room, kind, isOn)
    } catch (error) {
      console.error('Device not switched:', error)
      if (isOn && isHere()) warn(kind === 'audio' ? 'audioDeviceMissing' : 'videoDeviceMissing')
    }
    if (isHere()) showOwn(room)
  }

  async function stopScreenShareTracks(room: Room, isHere: () => boolean): Promise<void> {
    const ended = screenShareStream
    screenShareStream = undefined
    stopMediaStreamTracks(ended)
    if (isHere()) store.isScreenShareEnabled = false
    await unpublishScreenShareTracks(room).catch((error: unknown) => console.error('Screen not taken back:', error))
  }

  /** The window that is shared may close, and the system has a way of its own to end this. */
  function followEnd(captured: MediaStream): void {
    const end = () =>
      change(async (room, isHere) => (screenShareStream === captured ? stopScreenShareTracks(room, isHere) : undefined))
    captured.getVideoTracks()[0]?.addEventListener('ended', () => void end())
  }

  /** Captures first: a share that fails leaves everything else as it was. */
  async function startScreenShareTracks(room: Room, sourceId: string, isHere: () => boolean): Promise<void> {
    const withAudio = store.isScreenAudioEnabled
    let captured: MediaStream | undefined
    try {
      captured = await createScreenShareStream(sourceId)
      if (!isHere()) return stopMediaStreamTracks(captured)
      screenShareStream = captured
      followEnd(captured)
      await publishScreenShareTracks(room, captured, withAudio)
      if (!isHere()) return stopMediaStreamTracks(captured)
    } catch (error) {
      console.error('Screen not shared:', error)
      stopMediaStreamTracks(captured)
      if (!isHere()) return
      await stopScreenShareTracks(room, isHere)
      return messageError(hookTranslate('plugins.meeting.store.screenShareFailed'))
    }
    store.isScreenShareEnabled = true
    if (store.isVideoEnabled) await switchOn(room, 'video', false, isHere)
    if (!withAudio || captured.getAudioTracks().length || !isHere()) return
    store.isScreenAudioEnabled = false
    warn('systemAudioNotAvailable')
  }

  async function switchScreenAudio(room: Room, isOn: boolean, isHere: () => boolean): Promise<void> {
    // Without a screen it is the wish for the next one.
    const hasAudio = !screenShareStream || (await setScreenShareAudioEnabled(room, screenShareStream, isOn))
    if (!isHere()) return
    store.isScreenAudioEnabled = isOn && hasAudio
    if (isOn && !hasAudio) warn('systemAudioNotAvailable')
  }

  const switchAllOff = (): Promise<void> =>
    change(async (room, isHere) => {
      if (screenShareStream) await stopScreenShareTracks(room, isHere)
      if (store.isVideoEnabled) await switchOn(room, 'video', false, isHere)
      if (store.isAudioEnabled) await switchOn(room, 'audio', false, isHere)
      if (isHere()) store.isScreenAudioEnabled = false
    })

  // Whoever has left, or lost the link for good, shows nothing any more.
  watch(
    () => store.isConnected,
    () => {
      stopMediaStreamTracks(screenShareStream)
      screenShareStream = undefined
      store.resetSwitches()
    },
    { flush: 'sync' },
  )

  // Somebody else is shown now.
  watch(isLiveViewer, (isViewer) => isViewer && void switchAllOff())

  return {
    toggleVideo: (): Promise<void> =>
      ownChange(async (room, isHere) => {
        await switchOn(room, 'video', !store.isVideoEnabled, isHere)
        if (store.isVideoEnabled && screenShareStream) await stopScreenShareTracks(room, isHere)
      }),

    toggleAudio: (): Promise<void> =>
      ownChange(async (room, isHere) => {
        await switchOn(room, 'audio', !store.isAudioEnabled, isHere)
        if (!store.isAudioEnabled || !store.isScreenAudioEnabled) return
        await switchScreenAudio(room, false, isHere)
        if (isHere()) warn('screenAudioDisabledForEcho')
      }),

    /** With the source that was picked, or without one to stop. A second choice while a share starts means nothing. */
    async toggleScreenShare(sourceId?: string): Promise<void> {
      if (isStartingShare) return
      isStartingShare = true
      try {
        await ownChange((room, isHere) => {
          if (screenShareStream) return stopScreenShareTracks(room, isHere)
          return sourceId ? startScreenShareTracks(room, sourceId, isHere) : Promise.resolve()
        })
      } finally {
        isStartingShare = false
      }
    },

    toggleScreenAudio: (): Promise<void> =>
      ownChange(async (room, isHere) => {
        const isOn = !store.isScreenAudioEnabled
        if (isOn && screenShareStream && store.isAudioEnabled) {
          await switchOn(room, 'audio', false, isHere)
          if (isHere()) warn('microphoneDisabledForEcho')
        }
        if (isHere()) await switchScreenAudio(room, isOn, isHere)
      }),
  }
}
