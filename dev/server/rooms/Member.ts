/*
 * Runs one client's side of a media room over its signalling socket and its peer connection. A
 * member adds itself to a set shared by all rooms, then works through the client's requests one at
 * a time. An offer is read section by section: what the client sends becomes the source of an
 * announced track, and the sections in which it only receives are filled with tracks of the others
 * in the room. If sections run short, the client is asked for another offer, which takes the same
 * path.
 */
import {
  type AddTrackRequest,
  DisconnectReason,
  LeaveRequest_Action,
  ParticipantInfo,
  ParticipantInfo_State,
  type SessionDescription,
  SignalRequest,
  SignalResponse,
  TrackInfo,
  TrackType,
} from '@livekit/protocol'
import type { RTCPeerConnection } from 'werift'
import type { WebSocket } from 'ws'
import { Section, type Track } from './Section'

/** Admits a user to a room. */
export interface Ticket {
  room: string
  userId: string
}

let count = 0
/**
 * All prefixes share the counter, which is written in base 36: the first number gives
 * `PA_00000001` for a member, the 36th ends in `00000010`.
 */
const newSid = (prefix: string) => `${prefix}_${(++count).toString(36).padStart(8, '0')}`

type Answer = NonNullable<ConstructorParameters<typeof SignalResponse>[0]>['message']
type Request = SignalRequest['message']

const sectionsOf = (sdp: string) => sdp.split('\r\nm=').slice(1)
const midOf = (section: string) => /a=mid:(\S+)/.exec(section)?.[1] ?? ''

/** Keeps only the largest of the sizes that a camera offers. There is no slow network here. */
const largestPicture = (sdp: string) =>
  sdp.replace(/(?:a=rid:\w+ send\r\n)+a=simulcast:send \S*?(\w+)\r\n/g, 'a=rid:$1 send\r\na=simulcast:send $1\r\n')

/** A client in a media room. The others receive the tracks that it sends. */
export class Member {
  readonly sid = newSid('PA')
  private readonly joinedAt = BigInt(Math.floor(Date.now() / 1000))
  private readonly tracks = new Map<string, Track>()
  private readonly sections = new Map<string, Section>()
  private turn = Promise.resolve()

  constructor(
    readonly ticket: Ticket,
    /** The members of all rooms. */
    private readonly members: Set<Member>,
    private readonly socket: WebSocket,
    private readonly connection: RTCPeerConnection,
  ) {}

  private get others() {
    return [...this.members].filter((member) => member !== this && member.ticket.room === this.ticket.room)
  }

  /**
   * A track that is announced but not yet offered has no source, so the others neither hear of it
   * nor want it.
   */
  private get published() {
    return [...this.tracks.values()].filter(({ source }) => source)
  }

  private info = (state = ParticipantInfo_State.ACTIVE) =>
    new ParticipantInfo({
      sid: this.sid,
      identity: this.ticket.userId,
      joinedAt: this.joinedAt,
      state,
      permission: { canPublish: true, canSubscribe: true },
      tracks: this.published.map(({ info }) => info),
    })

  private send(message: Answer) {
    if (this.socket.readyState === this.socket.OPEN) this.socket.send(new SignalResponse({ message }).toBinary())
  }

  private tellOthers(state?: ParticipantInfo_State) {
    const participants = [this.info(state)]
    for (const other of this.others) other.send({ case: 'update', value: { participants } })
  }

  /** Lets the client join and handles its requests one after another. */
  enter(offer: SessionDescription | undefined) {
    const { room, userId } = this.ticket
    // An earlier connection of the same user has to go before the join message is built, or the
    // user would find themselves among the other participants.
    this.others.find(({ ticket }) => ticket.userId === userId)?.end(DisconnectReason.DUPLICATE_IDENTITY)
    this.members.add(this)
    this.send({
      case: 'join',
      value: {
        room: { sid: `RM_${room}`, name: room },
        participant: this.info(),
        otherParticipants: this.others.map((other) => other.info()),
        serverInfo: { version: '1.9.0', protocol: 17 },
        pingInterval: 10,
        pingTimeout: 30,
      },
    })
    this.tellOthers()
    // Queued before the listener for messages exists, so this offer is answered ahead of all later
    // requests.
    if (offer) this.inTurn(() => this.answer(offer))
    this.socket.on('message', (data: Buffer) =>
      this.inTurn(() => this.handle(SignalRequest.fromBinary(new Uint8Array(data)).message)),
    )
    this.socket.on('close', () => this.leave())
  }

  private inTurn(work: () => Promise<void>) {
    // The caught error leaves a resolved promise behind. Without that, one failed request would
    // make the queue skip all that follow.
    this.turn = this.turn.then(work).catch((error: unknown) => console.error('Media room:', error))
  }

  private async handle({ case: kind, value }: Request) {
    if (kind === 'offer') await this.answer(value)
    else if (kind === 'addTrack') this.announce(value)
    else if (kind === 'leave') this.leave()
    else if (kind === 'pingReq')
      this.send({ case: 'pongResp', value: { lastPingTimestamp: value.timestamp, timestamp: BigInt(Date.now()) } })
    else if (kind === 'trickle') {
      const candidate = JSON.parse(value.candidateInit)
      if (candidate.candidate) await this.connection.addIceCandidate(candidate)
    } else if (kind === 'mute') {
      const track = this.tracks.get(value.sid)
      if (track) track.info.muted = value.muted
      this.tellOthers()
    }
  }

  private announce({ cid, type, name, source, muted, width, height }: AddTrackRequest) {
    const mimeType = type === TrackType.AUDIO ? 'audio/opus' : 'video/VP8'
    const info = new TrackInfo({ sid: newSid('TR'), type, name, source, muted, width, height, mimeType })
    this.tracks.set(info.sid, { cid, info, ownerId: this.sid, shownIn: new Set() })
    this.send({ case: 'trackPublished', value: { cid, track: info } })
  }

  /** Answers the client's offer: accepts its tracks and puts the others' tracks into its empty sections. */
  private async answer({ id, sdp }: SessionDescription) {
    await this.connection.setRemoteDescription({ type: 'offer', sdp: largestPicture(sdp) })
    // Reading a section changes it, so `filter` has to visit them all: `some` would stop at the
    // first one with news. The connection must know the offer by now, because sections are matched
    // to its transceivers by mid.
    const hasNews = sectionsOf(sdp).filter((text) => this.readSection(text)).length > 0
    this.fill()
    // Noted before the next awaits, during which other members can change what the sections show.
    // The answer's directions and `midToTrackId` thus agree.
    const shown = [...this.sections.values()].flatMap(({ mid, shows }) =>
      shows ? [[mid, shows.info.sid] as const] : [],
    )
    await this.connection.setLocalDescription(await this.connection.createAnswer())
    const answer = this.connection.localDescription?.sdp
      .split('\r\nm=')
      .map((text) => (shown.some(([mid]) => mid === midOf(text)) ? text : text.replace('a=sendonly', 'a=inactive')))
      .join('\r\nm=')
    this.send({ case: 'answer', value: { type: 'answer', sdp: answer, id, midToTrackId: Object.fromEntries(shown) } })
    if (this.fill().length) this.askForOffer()
    // Without this stop, two members would ask each other for offers without end, since each
    // answer would cause another request.
    if (!hasNews) return
    this.tellOthers()
    for (const other of this.others) other.askForOffer()
  }

  /** Returns true if the member sends another track in this section than before. */
  private readSection(text: string) {
    const mid = midOf(text)
    const transceiver = this.connection.getTransceivers().find((candidate) => candidate.mid === mid)
    if (!transceiver) return false
    // A section outlives the offer, with the tracks that it takes and shows. A second one for the
    // same transceiver would also subscribe to its packets again.
    const section = this.sections.get(mid) ?? new Section(mid, transceiver)
    this.sections.set(mid, section)
    section.isEmpty = text.includes('a=recvonly')
    if (section.isEmpty) transceiver.setDirection('sendonly')
    const track = text.includes('a=send') ? this.findTrack(section, /a=msid:\S+ (\S+)/.exec(text)?.[1]) : undefined
    if (track === section.takes) return false
    if (section.takes) this.tracks.delete(section.takes.info.sid)
    section.takes = track
    if (track) track.source = section
    return true
  }

  /** Firefox sends other ids than it has announced: then it is the announced track of the same kind. */
  private findTrack({ kind, takes }: Section, cid?: string) {
    // The order matters: the exact id first, then a track of this kind still without a source. The
    // last choice, the track that the section already takes, keeps a repeated offer from counting
    // as news.
    const tracks = [...this.tracks.values()]
    const type = kind === 'audio' ? TrackType.AUDIO : TrackType.VIDEO
    return (
      tracks.find((track) => track.cid === cid) ??
      tracks.find(({ source, info }) => !source && info.type === type) ??
      takes
    )
  }

  /** Puts the others' tracks into empty sections and returns those that found none. */
  private fill() {
    const wanted = new Set(this.others.flatMap((other) => other.published))
    const sections = [...this.sections.values()]
    for (const section of sections) {
      const { shows, isEmpty } = section
      // `delete` returns true if the track is still wanted and strikes it off, so it isn't placed
      // twice. A section is cleared if its track is gone or if the client no longer only receives
      // there.
      if (shows && !(isEmpty && wanted.delete(shows))) section.show(undefined)
    }
    return [...wanted].filter((track) => {
      const section = sections.find(({ isEmpty, shows, kind }) => isEmpty && !shows && kind === track.source?.kind)
      section?.show(track)
      return !section
    })
  }

  /** Asks the client for an offer with enough sections for the remaining tracks. */
  private askForOffer() {
    // Two voices and one picture without a section give `numAudios` 2 and `numVideos` 1. The
    // request goes out even with two zeros, because the client learns what `fill` has just placed
    // from the answer to its next offer.
    const left = this.fill()
    const numAudios = left.filter(({ source }) => source?.kind === 'audio').length
    this.send({ case: 'mediaSectionsRequirement', value: { numAudios, numVideos: left.length - numAudios } })
  }

  /** Removes the client from the room. */
  end(reason = DisconnectReason.ROOM_DELETED) {
    this.send({ case: 'leave', value: { action: LeaveRequest_Action.DISCONNECT, reason } })
    this.leave()
  }

  /** Cuts the connection. */
  cut() {
    this.socket.terminate()
  }

  leave() {
    // `end`, a leave request and the socket's close event all lead here, and closing the socket
    // below causes that event again. Only the first call finds the member in the set.
    if (!this.members.delete(this)) return
    for (const section of this.sections.values()) section.show(undefined)
    this.tellOthers(ParticipantInfo_State.DISCONNECTED)
    // The member is out of the set by now, so `fill` clears its tracks from the others' sections.
    for (const other of this.others) other.askForOffer()
    void this.connection.close()
    this.socket.close(1000)
  }
}
