import { DEFAULT_TIMEOUT, FetchRequest } from '@/api/FetchRequest'
import type { Page } from '@/types'
import { path } from '@/utils/path'
import type {
  Meeting,
  MeetingConfigResult,
  MeetingCreateParam,
  MeetingRecord,
  MeetingRecordTask,
  MeetingSearchParams,
} from '../types'

/** Shorter than the default: the server responds late if the recording service is down. */
export const MEETING_RECORD_REQUEST_TIMEOUT_MS = 5000
export const MEETING_RECORD_REQUEST_TIMEOUT_SEC = MEETING_RECORD_REQUEST_TIMEOUT_MS / 1000

const END_STATUS: Record<string, string> = { unfinished: '0', 未结束: '0', finished: '1', 已结束: '1' }
const TIME_RANGE: Record<string, string> = {
  week: 'this_week',
  本周: 'this_week',
  month: 'this_month',
  本月: 'this_month',
  今天: 'today',
  全部: 'all',
}

/** A recording as the server sends it, with its id in either field. */
type Stored<Recording extends { recordId: string }> = Partial<Recording> & { id?: string }

export class MeetingApi {
  static url = '/tiq/plugin/meeting'

  static normalizeEndStatus = (status: string): string => END_STATUS[status] ?? status
  static normalizeTimeRange = (range: string): string => TIME_RANGE[range] ?? range
  /** The server may send numbers as text. */
  static normalizeNumber(value: unknown): number | undefined {
    const number = Number(value ?? Number.NaN)
    return Number.isFinite(number) ? number : undefined
  }
  static normalizeTimestamp = MeetingApi.normalizeNumber

  /** Normalises the fields that finished and running recordings share. */
  private static withNumbers<Recording extends { recordId: string }>(stored: Stored<Recording>) {
    const { startTime, endTime, duration, size } = stored as Partial<MeetingRecord>
    return {
      ...stored,
      recordId: stored.recordId || stored.id || '',
      startTime: MeetingApi.normalizeTimestamp(startTime),
      endTime: MeetingApi.normalizeTimestamp(endTime),
      duration: MeetingApi.normalizeNumber(duration),
      size: MeetingApi.normalizeNumber(size),
    }
  }

  static getConfig(signal?: AbortSignal) {
    return FetchRequest.get<MeetingConfigResult>(`${this.url}/config`, true, undefined, signal)
  }
  static createMeeting(param: MeetingCreateParam) {
    return FetchRequest.post<Meeting>(`${this.url}/create`, JSON.stringify(param), true)
  }
  /** The access token of the media room. */
  static token(meetingId: string, signal?: AbortSignal) {
    return FetchRequest.get<string>(this.url + path`/${meetingId}/token`, true, undefined, signal)
  }
  static inviteUsers(meetingId: string, userIds: string[]) {
    return FetchRequest.post<string>(this.url + path`/${meetingId}/invite`, JSON.stringify(userIds), true)
  }
  static get(meetingId: string, signal?: AbortSignal) {
    return FetchRequest.get<Meeting>(this.url + path`/${meetingId}`, true, undefined, signal)
  }
  static search({ myCreate, endStatus, timeRange, pageNum, pageSize }: MeetingSearchParams) {
    const query = new URLSearchParams()
    if (myCreate !== undefined) query.append('myCreate', String(myCreate))
    if (endStatus) query.append('endStatus', this.normalizeEndStatus(endStatus))
    if (timeRange) query.append('timeRange', this.normalizeTimeRange(timeRange))
    if (pageNum) query.append('pageNum', String(pageNum))
    if (pageSize) query.append('pageSize', String(pageSize))
    return FetchRequest.get<Page<Meeting>>(`${this.url}/search${query.size ? `?${query}` : ''}`, true)
  }
  static endMeeting(meetingId: string) {
    return FetchRequest.put<string>(this.url + path`/${meetingId}/end`, '', true)
  }
  static updateMainScreen(meetingId: string, userId: string) {
    return FetchRequest.put<string>(this.url + path`/${meetingId}/main-screen/${userId}`, '', true)
  }
  static transferMaster(meetingId: string, newMasterId: string) {
    return FetchRequest.put<string>(this.url + path`/${meetingId}/transfer/${newMasterId}`, '', true)
  }

  static async listRecords(meetingId: string): Promise<MeetingRecord[]> {
    const stored = await FetchRequest.get<Stored<MeetingRecord>[] | undefined>(
      this.url + path`/${meetingId}/record`,
      true,
      DEFAULT_TIMEOUT,
    )
    return (stored ?? []).map((item) => {
      const record = this.withNumbers(item) as MeetingRecord
      const { startTime, endTime } = record
      const length = startTime && endTime && endTime > startTime ? endTime - startTime : undefined
      return { ...record, duration: record.duration ?? length }
    })
  }
  static async startRecordByUser(meetingId: string, userId: string, screenShare = false): Promise<MeetingRecordTask> {
    const task = await FetchRequest.get<Stored<MeetingRecordTask>>(
      this.url + path`/${meetingId}/record/start/${userId}?screenShare=${String(screenShare)}`,
      true,
      MEETING_RECORD_REQUEST_TIMEOUT_MS,
    )
    return this.withNumbers(task) as MeetingRecordTask
  }
  static stopRecord(egressId: string, recordId: string) {
    return FetchRequest.get<string>(
      this.url + path`/record/${egressId}/stop?recordId=${recordId}`,
      true,
      MEETING_RECORD_REQUEST_TIMEOUT_MS,
    )
  }
}
