import type { TrackInfo } from '@livekit/protocol'
import {
  type MediaStreamTrack,
  PictureLossIndication,
  type RTCRtpTransceiver,
  RtcpPayloadSpecificFeedback,
  type RtpPacket,
} from 'werift'

/** A track that a member sends: a microphone, camera or screen. */
export interface Track {
  /** The client's id for the track. */
  cid: string
  info: TrackInfo
  ownerId: string
  /** The section that receives it, once the client has offered it. */
  source?: Section
  shownIn: Set<Section>
}

/** A media section of a member's connection. It receives a track from the member or sends them another member's. */
export class Section {
  takes?: Track
  shows?: Track
  /** The client sends nothing here and can receive a track. */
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
    // The library would pass this request to the wrong track.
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
    // The header extensions refer to the sender's sections.
    header.extensions = []
    if (this.lastSource !== source) {
      // For the receiver the track continues, with a gap in the sequence numbers and the elapsed time.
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
