import {
  type DisconnectReason,
  type Participant,
  type RemoteParticipant,
  type Room,
  RoomEvent,
  Track,
  VideoPresets,
} from 'livekit-client'
import { useUserStore } from '@/store/userStore'
import { enterMediaRoom } from '@/view-logic/media/mediaRoom'
import { MeetingApi } from '../api/MeetingApi'
import { type LiveParticipant, useMeetingStore } from '../store/meetingStore'
import { type MeetingLeaveReason, SendCodeMeeting } from '../types'
import { buildMeetingSignalPayload, sendMeetingSignal } from '../utils/signals'

interface MeetingRoomEntry {
  /** Leaves the room when it aborts, or stops entering it. No callback runs after that. */
  signal: AbortSignal
  onDisconnected: (reason?: DisconnectReason) => void
}

const normalizeLiveKitServerUrl = (address: string): string => address.replace(/^http(s?):\/\//, 'ws$1://')

/** The media of a remote participant. A tile shows one video: the shared screen, else the camera. */
function createLiveParticipant(
  profile: Pick<LiveParticipant, 'name' | 'avatar'>,
  { identity, trackPublications }: RemoteParticipant,
): LiveParticipant {
  const here = [...trackPublications.values()].filter(({ track }) => track)
  const videos = here.filter(({ kind, isMuted }) => kind === Track.Kind.Video && !isMuted)
  const video = videos.find(({ source }) => source === Track.Source.ScreenShare) ?? videos.at(-1)
  const sounds = here.filter(({ kind }) => kind === Track.Kind.Audio)
  const screenAudio = sounds.find(({ source }) => source === Track.Source.ScreenShareAudio)
  const audio = sounds.find((sound) => sound !== screenAudio)
  return {
    userId: identity,
    ...profile,
    hasVideo: !!video,
    hasAudio: !!audio && !audio.isMuted,
    hasScreenAudio: !!screenAudio && !screenAudio.isMuted,
    videoTrack: video?.track?.mediaStreamTrack,
    videoSource: video?.source,
    // Keep muted tracks: removing one would restart the video of the same element.
    audioTrack: audio?.track?.mediaStreamTrack,
    screenAudioTrack: screenAudio?.track?.mediaStreamTrack,
  }
}

/** Keeps one tile for each remote participant. It shows the user id until the profile is loaded. */
function followParticipants(room: Room, isOver: () => boolean): void {
  const store = useMeetingStore()
  const userStore = useUserStore()

  function profileOf(userId: string): Pick<LiveParticipant, 'name' | 'avatar'> {
    const invited = store.meetingInfo?.userList?.find(({ id }) => id === userId)
    const profile = userStore.userMap.get(userId)
    return { name: profile?.name || invited?.name || userId, avatar: profile?.avatar || invited?.avatar || '' }
  }

  function show({ identity }: Participant): void {
    if (isOver()) return
    const participant = room.remoteParticipants.get(identity)
    if (participant) store.participants.set(identity, createLiveParticipant(profileOf(identity), participant))
    else store.participants.delete(identity)
  }

  function syncRemoteParticipant(participant: RemoteParticipant): void {
    show(participant)
    if (userStore.userMap.has(participant.identity)) return
    userStore.fetchUser(participant.identity).then(
      () => show(participant),
      (error: unknown) => console.warn('Participant without a profile:', error),
    )
  }

  room
    .on(RoomEvent.ParticipantConnected, syncRemoteParticipant)
    .on(RoomEvent.ParticipantDisconnected, show)
    .on(RoomEvent.TrackSubscribed, (_track, _publication, participant) => show(participant))
    .on(RoomEvent.TrackUnsubscribed, (_track, _publication, participant) => show(participant))
    .on(RoomEvent.TrackMuted, (_publication, participant) => show(participant))
    .on(RoomEvent.TrackUnmuted, (_publication, participant) => show(participant))
  for (const participant of room.remoteParticipants.values()) syncRemoteParticipant(participant)
}

/** Enters the media room of a meeting, and signals joining and leaving to the server. */
export function useMeetingMedia(meetingId: string) {
  const store = useMeetingStore()

  return {
    /** Enters the media room with microphone and camera off. */
    async initializeLiveKit({ signal, onDisconnected }: MeetingRoomEntry): Promise<void> {
      const isOver = (): boolean => signal.aborted
      const { showRecord, liveKitServerUrl } = await MeetingApi.getConfig(signal)
      const token = await MeetingApi.token(meetingId, signal)
      const room = await enterMediaRoom({
        address: normalizeLiveKitServerUrl(liveKitServerUrl),
        token,
        sizes: [VideoPresets.h540, VideoPresets.h720],
        releasesMuted: true,
        signal,
      })

      const setConnection = (isConnected: boolean, isReconnecting: boolean): void => {
        if (!isOver()) Object.assign(store, { isConnected, isReconnecting })
      }
      room
        // The library first tries to resume the connection, which may take 15 s.
        .on(RoomEvent.SignalReconnecting, () => setConnection(true, true))
        .on(RoomEvent.Reconnecting, () => setConnection(true, true))
        .on(RoomEvent.Reconnected, () => setConnection(true, false))
        .on(RoomEvent.Disconnected, (reason) => {
          setConnection(false, false)
          if (!isOver()) onDisconnected(reason)
        })
        .on(RoomEvent.MediaDevicesChanged, () => {
          if (!isOver()) void store.enumerateDevices()
        })
      store.showRecord = showRecord
      store.room = room
      followParticipants(room, isOver)
      sendMeetingSignal(SendCodeMeeting.MEETING_JOIN, buildMeetingSignalPayload(meetingId))
      setConnection(true, false)
    },

    sendLeaveSignal(reason: MeetingLeaveReason): void {
      if (meetingId) sendMeetingSignal(SendCodeMeeting.MEETING_LEAVE, buildMeetingSignalPayload(meetingId, { reason }))
    },
  }
}
