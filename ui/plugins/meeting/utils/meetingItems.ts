import type { User } from '@/types'
import type { Meeting } from '../types'
import { type MeetingViewStatus, mapMeetingStatus } from './meetingStatus'

export interface MeetingListItem extends Pick<Meeting, 'id' | 'type' | 'mode' | 'startTime' | 'endTime'> {
  title: string
  /** Name of the host. */
  host: string
  status: MeetingViewStatus
  /** Undefined until loaded: search results may lack them. */
  participants?: Participant[]
}

type Participant = Pick<User, 'id' | 'name' | 'avatar'>

export const participantsOf = ({ userList }: Meeting): Participant[] | undefined =>
  userList?.map(({ id, name, avatar }) => ({ id, name, avatar }))

export const buildMeetingListItems = (
  meetings: readonly Meeting[],
  resolveHostName: (userId: string) => Promise<string>,
): Promise<MeetingListItem[]> =>
  Promise.all(
    meetings.map(async (meeting) => {
      const { id, name, type, mode, startTime, endTime, masterId, status, endStatus } = meeting
      return {
        id: id ?? '',
        title: name ?? '',
        host: await resolveHostName(masterId ?? ''),
        status: mapMeetingStatus(status, startTime, endTime, endStatus),
        type,
        mode,
        startTime,
        endTime,
        participants: participantsOf(meeting),
      }
    }),
  )
