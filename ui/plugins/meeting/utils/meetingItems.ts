import type { User } from '@/types'
import type { Meeting } from '../types'
import { type MeetingViewStatus, mapMeetingStatus } from './meetingStatus'

/** A meeting as lists show it. */
export interface MeetingListItem extends Pick<Meeting, 'id' | 'type' | 'mode' | 'startTime' | 'endTime'> {
  title: string
  /** The host's name. */
  host: string
  status: MeetingViewStatus
  /** Unknown until they have been asked for, when the list came without them. */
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
