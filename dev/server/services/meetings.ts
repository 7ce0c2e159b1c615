/*
 * Runs meetings from creation to their recordings. A meeting starts as waiting, becomes ongoing
 * with a join frame and ends as complete. Most routes pass through findMeeting, hosted or running,
 * which refuse the call before anything changes. Changes of host or screen and chat lines go to
 * the people in the media room, while the end of a meeting goes to all who are invited. A
 * recording waits under its egress id until it is stopped, then moves to the meeting's records.
 */
import dayjs, { type Dayjs } from 'dayjs'
import {
  MEETING_STATUS,
  type Meeting,
  type MeetingCreateParam,
  type MeetingMessage,
  SendCodeMeeting,
} from '../../../ui/plugins/meeting/types'
import { cutPage } from '../cutPage'
import type { Practice } from '../practice'
import { on, onFrame } from '../router'
import { recordedFilm } from '../seed/meetings'
import { findPerson, type MeetingFile, newId, type Organisation, type Person } from '../state/organisation'
import { Refusal } from '../texts'
import { seenBy } from './users'

/** Returns true if two times are in the same day, week or month. Weeks start on Monday. */
const ranges: Record<string, (one: Dayjs, other: Dayjs) => boolean> = {
  today: (one, other) => one.isSame(other, 'day'),
  // Day.js starts weeks on Sunday by default, so both times move back a day. Sunday 8 March 2026
  // counts as Saturday 7 and Monday 2 as Sunday 1, which share a week. Monday 9 counts as Sunday 8
  // and falls in the next one.
  this_week: (one, other) => one.subtract(1, 'day').isSame(other.subtract(1, 'day'), 'week'),
  this_month: (one, other) => one.isSame(other, 'month'),
}

/** Returns a meeting if the user is invited. */
export function findMeeting({ meetings }: Organisation, id: string, me: Person) {
  const file = meetings.get(id)
  if (!file) throw new Refusal('NOT_FOUND')
  // hosted and running build on this check, so a host must be in userIds too.
  if (!file.meeting.userIds?.includes(me.user.id)) throw new Refusal('FORBIDDEN')
  return file
}

export const meetings = ({ organisation, rooms, sockets, files }: Practice) => {
  // Builds a copy for one viewer, because seenBy adds that viewer's own remarks. The stored
  // meeting never gets a userList.
  const seenAs = (me: Person, { meeting }: MeetingFile): Meeting => ({
    ...meeting,
    userList: meeting.userIds?.map((id) => seenBy(me, findPerson(organisation, id))),
  })
  // Lets just the current host through. It doesn't look at the status, so a host can still list
  // the records of a finished meeting.
  const hosted = (id: string, me: Person) => {
    const file = findMeeting(organisation, id, me)
    if (file.meeting.masterId !== me.user.id) throw new Refusal('FORBIDDEN')
    return file
  }
  // Refuses just completed meetings. A waiting one must pass, because the first person needs a
  // token and a join frame before it is ongoing.
  const running = (id: string, me: Person) => {
    const file = findMeeting(organisation, id, me)
    if (file.meeting.status === MEETING_STATUS.COMPLETE) throw new Refusal('MEETING_ENDED')
    return file
  }
  /** Sends a frame to everyone who is in the meeting now. */
  const tell = (id: string, code: string, message: object) => {
    // Presence comes from the media room, so people who are invited but haven't joined get no
    // frame.
    const present = [...rooms.members].filter(({ ticket }) => ticket.room === id).map(({ ticket }) => ticket.userId)
    sockets.push(present, code, { chatId: id, ...message })
  }

  return [
    on('GET /tiq/plugin/meeting/config', async () => ({
      showRecord: organisation.recorder === 'on',
      // Clients convert it to a WebSocket address.
      liveKitServerUrl: (await rooms.open()).replace('ws://', 'http://'),
    })),
    on('POST /tiq/plugin/meeting/create', ({ me, body }) => {
      const param = body as MeetingCreateParam
      // The negated comparison also refuses missing times, because comparing with undefined is
      // false. Equal times are refused as well.
      if (!param.name?.trim() || !param.userIds.length || !(param.endTime > param.startTime))
        throw new Refusal('PARAM_INVALID')
      // The result isn't used. The call stops at an unknown id before the meeting is stored.
      for (const id of param.userIds) findPerson(organisation, id)
      // The server's own fields follow the spread, so a body can't choose its id, host or status.
      const meeting: Meeting = {
        ...param,
        id: newId(),
        masterId: me.user.id,
        mainScreenUserId: '',
        status: MEETING_STATUS.WAITING,
        endStatus: '0',
      }
      const file = { meeting, talk: [], records: [], recordings: new Map() }
      organisation.meetings.set(meeting.id, file)
      return seenAs(me, file)
    }),
    on('GET /tiq/plugin/meeting/search', ({ me, query }) => {
      const endStatus = query.get('endStatus')
      // An unknown or missing range gives undefined, which switches this filter off.
      const isWithin = ranges[query.get('timeRange') ?? '']
      // With endStatus "0" the earliest start comes first, otherwise the latest: starts 10 and 20
      // are listed as 10, 20 or as 20, 10.
      const found = [...organisation.meetings.values()]
        .map(({ meeting }) => meeting)
        .filter(
          (meeting) =>
            meeting.userIds?.includes(me.user.id) &&
            (!endStatus || endStatus === meeting.endStatus) &&
            (!isWithin || isWithin(dayjs(meeting.startTime), dayjs())),
        )
        .sort((one, other) => (endStatus === '0' ? 1 : -1) * (one.startTime - other.startTime))
      return { records: cutPage(found, query), total: found.length }
    }),
    on('GET /tiq/plugin/meeting/:id', ({ me, params }) => seenAs(me, findMeeting(organisation, params.id, me))),
    on('GET /tiq/plugin/meeting/:id/token', ({ me, params }) => {
      // Called for its refusals, so nobody gets a ticket to an ended meeting.
      running(params.id, me)
      return rooms.admit(me.user.id, params.id)
    }),
    on('POST /tiq/plugin/meeting/:id/invite', ({ me, params, body }) => {
      const { meeting } = running(params.id, me)
      for (const id of body as string[]) findPerson(organisation, id)
      // The set drops people who are already invited: a and b plus b and c gives a, b, c.
      meeting.userIds = [...new Set([...(meeting.userIds ?? []), ...(body as string[])])]
    }),
    on('PUT /tiq/plugin/meeting/:id/end', ({ me, params }) => {
      const { meeting } = hosted(params.id, me)
      // The planned end time is replaced by the real one. The search filters on endStatus, while
      // running looks at status, so both must change together.
      Object.assign(meeting, { status: MEETING_STATUS.COMPLETE, endStatus: '1', endType: '0', endTime: Date.now() })
      sockets.push(meeting.userIds ?? [], SendCodeMeeting.MEETING_CLOSE, { chatId: params.id, fromId: me.user.id })
    }),
    on('PUT /tiq/plugin/meeting/:id/main-screen/:userId', ({ me, params }) => {
      hosted(params.id, me).meeting.mainScreenUserId = params.userId
      tell(params.id, SendCodeMeeting.MEETING_UPDATE_SCREEN, { screenId: params.userId, fromId: me.user.id })
    }),
    on('PUT /tiq/plugin/meeting/:id/transfer/:userId', ({ me, params }) => {
      // The check runs against the old host, who fails it from the next call on.
      hosted(params.id, me).meeting.masterId = params.userId
      tell(params.id, SendCodeMeeting.MEETING_UPDATE_MASTER, { masterId: params.userId, fromId: me.user.id })
    }),

    on('GET /tiq/plugin/meeting/:id/record', ({ me, params }) => hosted(params.id, me).records),
    on('GET /tiq/plugin/meeting/:id/record/start/:userId', ({ me, params }) => {
      const { recordings, meeting } = hosted(params.id, me)
      // The egress id finds the recording while it runs. The record id stays with it afterwards
      // and names the stored film.
      const egressId = `EG_${newId()}`
      const record = { recordId: newId(), userId: params.userId, startTime: Date.now() }
      recordings.set(egressId, { ...record, filename: `${meeting.name}.webm` })
      return { ...record, egressId }
    }),
    on('GET /tiq/plugin/meeting/record/:egressId/stop', ({ me, params }) => {
      // This path carries no meeting id, so the meeting is found by the recording it holds.
      const file = [...organisation.meetings.values()].find(({ recordings }) => recordings.has(params.egressId))
      const record = file?.recordings.get(params.egressId)
      if (!file || !record) throw new Refusal('NOT_FOUND')
      // The host check comes before the deletion, so a refused call leaves the recording running.
      hosted(file.meeting.id, me)
      // A second stop of the same recording finds nothing and gets NOT_FOUND.
      file.recordings.delete(params.egressId)
      // The stored film is the seeded one, whatever happened in the meeting.
      const url = files.store(`${record.recordId}.webm`, recordedFilm)
      file.records.unshift({ ...record, url, size: recordedFilm.length, endTime: Date.now(), createTime: Date.now() })
    }),

    onFrame<{ chatId: string }>(SendCodeMeeting.MEETING_JOIN, ({ me, message: { chatId } }) => {
      // Through running, a late join frame can't reopen an ended meeting.
      running(chatId, me).meeting.status = MEETING_STATUS.ONGOING
    }),
    // Ignored: the media room knows who is present.
    onFrame(SendCodeMeeting.MEETING_LEAVE, () => undefined),
    onFrame<MeetingMessage>(SendCodeMeeting.MEETING_MESSAGE, ({ me, message }) => {
      // The sender is set after the spread, so it replaces a fromId in the frame.
      const line = { ...message, fromId: me.user.id }
      // The line is kept first and sent second. If running refuses, neither happens.
      running(line.chatId, me).talk.push(line)
      tell(line.chatId, SendCodeMeeting.MEETING_MESSAGE, line)
    }),
  ]
}
