import type { TrackInfo } from '@livekit/protocol'
import {
  type MediaStreamTrack,
  PictureLossIndication,
  type RTCRtpTransceiver,
  RtcpPayloadSpecificFeedback,
  type RtpPacket,
} from 'werift'

/** What a member sends: one microphone, camera or screen. */
export interface Track {
  /** The name that the client gave it. */
  cid: string
  info: TrackInfo
  ownerId: string
  /** Where it comes in; none until the client has offered it. */
  source?: Section
  shownIn: Set<Section>
}

/** One media section of a member's connection. It takes a track of theirs, or shows them somebody else's. */
export class Section {
  takes?: Track
  shows?: Track
  /** The client sends nothing here and waits for something to show. */
  isEmpty = false
  private lastSource?: Section
  private lastAt = 0

  constructor(
    readonly mid: string,
    readonly transceiver: RTCRtpTransceiver,
  ) {
    const { receiver, sender, onTrack } = transceiver
    const follow = (media: MediaStreamTrack) => media.onReceiveRtp.subscribe((packet) => this.hand(packet))
    for (const media of receiver.tracks) follow(media)
    onTrack.subscribe(follow)
    // The library itself hands this to whatever the asking client sends.
    transceiver.dtlsTransport?.onRtcp.subscribe((packet) => {
      if (!(packet instanceof RtcpPayloadSpecificFeedback)) return
      const { feedback } = packet
      const isLost = feedback instanceof PictureLossIndication && feedback.mediaSsrc === sender.ssrc
      if (isLost) this.shows?.source?.askForWholePicture()
    })
  }

  get kind() {
    return this.transceiver.kind
  }

  show(track: Track | undefined) {
    this.shows?.shownIn.delete(this)
    this.shows = track
    track?.shownIn.add(this)
    if (track)
      Object.assign(this.transceiver.sender, {
        trackId: track.info.sid,
        streamId: `${track.ownerId}|${track.info.sid}`,
      })
  }

  private hand(packet: RtpPacket) {
    for (const place of this.takes?.shownIn ?? []) place.pass(packet.clone(), this)
  }

  private pass(packet: RtpPacket, source: Section) {
    const { header } = packet
    const { sender } = this.transceiver
    const now = performance.now()
    // They name the sections of the member who sent it.
    header.extensions = []
    if (this.lastSource !== source) {
      // Whoever watches sees one track go on, with a gap in its numbers and the time that has passed.
      const { sequenceNumber, timestamp } = header
      const pause = Math.round(((now - this.lastAt) / 1000) * (sender.codec?.clockRate ?? 0))
      sender.replaceRTP({ sequenceNumber: sequenceNumber - 2, timestamp: timestamp - pause })
      source.askForWholePicture()
    }
    this.lastSource = source
    this.lastAt = now
    void sender.sendRtp(packet)
  }

  private askForWholePicture() {
    const { receiver } = this.transceiver
    for (const ssrc of Object.keys(receiver.trackBySSRC)) void receiver.sendRtcpPLI(Number(ssrc))
  }
}
