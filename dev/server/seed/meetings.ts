/*
 * Turns a list of planned meetings into the server's meeting records. Plans give times in minutes
 * relative to the start and people by login name; seedMeetings makes them absolute, resolves the
 * ids and derives the status. Recordings share one stored film.
 */
import { readFileSync } from 'node:fs'
import { MEETING_STATUS, type Meeting, type MeetingRecord } from '../../../ui/plugins/meeting/types'
import type { Files } from '../state/files'
import type { MeetingFile } from '../state/organisation'

/**
 * In minutes, like begins and lasts.
 */
const DAY = 24 * 60
/**
 * Leaves out lilei, whom daily puts in front as the host.
 */
const EVERYBODY = ['emma', 'james', 'zhangwei', 'hanmeimei', 'sofia', 'chenjing', 'wangfang']

interface Planned {
  name: string
  /** The first one is the host. */
  people: string[]
  /** Minutes from the server's start. */
  begins: number
  lasts: number
  mode?: Meeting['mode']
  /** A group's key. */
  group?: string
  /**
   * Its presence marks the meeting as ended. The string '0' counts too, since it is not empty.
   */
  endType?: string
  /** The recorded users. */
  recorded?: string[]
}

/** The daily meeting, `day` days from today. Earlier ones have ended. */
const daily = (day: number): Planned => ({
  name: `每日站会 Daily ${day + 27}`,
  people: day % 9 ? ['lilei', 'emma', 'james', 'zhangwei'] : ['lilei', ...EVERYBODY],
  begins: day * DAY - 45,
  lasts: 15,
  endType: day > 0 ? undefined : String(-day % 6),
})

/**
 * The daily meetings run from day -26 to 27, named Daily 1 to 54. Today's began 45 minutes ago and
 * lasted 15, so it has ended with endType "0". On day -7 the value is 7 % 6, so "1". Days
 * divisible by 9 have everybody.
 */
const meetings: Planned[] = [
  { name: '每日站会 Daily', people: ['lilei', 'emma', 'james', 'zhangwei'], begins: -20, lasts: 60, group: 'sprint' },
  { name: 'Design review: the new start page', people: ['emma', 'lilei', 'hanmeimei'], begins: 90, lasts: 45 },
  {
    name: '季度总结 <Q2> & 计划',
    people: ['chenjing', 'lilei', 'emma', 'sofia'],
    begins: DAY + 120,
    lasts: 120,
    mode: 'live',
  },
  { name: '候选人面试', people: ['lilei', 'wangfang'], begins: 3 * DAY, lasts: 30 },
  {
    name: 'Sprint 41 retrospective',
    people: ['lilei', 'emma', 'james'],
    begins: -DAY - 120,
    lasts: 50,
    endType: '0',
    recorded: ['lilei', 'emma'],
  },
  {
    name: '产品发布会彩排',
    people: ['sofia', 'lilei', 'emma'],
    begins: -2 * DAY - 120,
    lasts: 90,
    mode: 'live',
    endType: '1',
  },
  ...Array.from({ length: 54 }, (_, place) => daily(place - 26)),
]

export const recordedFilm = readFileSync(new URL('../media/sunset.webm', import.meta.url))

/** Past and future meetings. */
export function seedMeetings(files: Files, idOf: (key: string) => string): Map<string, MeetingFile> {
  const film = files.store('seed-meeting.webm', recordedFilm)
  return new Map(
    meetings.map(({ name, people, begins, lasts, mode = 'discussion', group, endType, recorded = [] }, place) => {
      // The position decides the id, so the order matters. With 60 meetings the suffix runs from
      // 10 to 69 and the ids keep one length.
      const id = `18600000000000000${10 + place}`
      const startTime = Date.now() + begins * 60_000
      const endTime = startTime + lasts * 60_000
      const userIds = people.map(idOf)
      // A record's id is the meeting's id plus its number: the retrospective at place 4 ends in
      // 14, its records in 140 and 141.
      const records: MeetingRecord[] = recorded.map((loginName, number) => ({
        recordId: `${id}${number}`,
        userId: idOf(loginName),
        filename: `${name} ${number + 1}.webm`,
        url: film,
        startTime,
        endTime,
        size: recordedFilm.length,
        createTime: endTime,
      }))
      // endType is tested first because ended meetings also have a negative begins. The one that
      // began 20 minutes ago has no endType, so it is ongoing; one due in 90 minutes is waiting.
      const status = endType ? MEETING_STATUS.COMPLETE : begins < 0 ? MEETING_STATUS.ONGOING : MEETING_STATUS.WAITING
      const meeting: Meeting = {
        id,
        name,
        type: group ? 'group' : 'friend',
        mode,
        startTime,
        endTime,
        masterId: userIds[0] ?? '',
        mainScreenUserId: '',
        status,
        endStatus: endType ? '1' : '0',
        endType,
        userIds,
      }
      return [id, { meeting, talk: [], records, recordings: new Map() }]
    }),
  )
}
