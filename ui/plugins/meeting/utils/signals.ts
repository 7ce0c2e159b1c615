import { ChatType } from '@/enum'
import { MessageBuilder } from '@/store/services/MessageBuilder'
import type { MeetingJoin } from '../types'

export const buildMeetingSignalPayload = <More extends object>(meetingId: string, more?: More): MeetingJoin & More =>
  ({ ...MessageBuilder.base(meetingId, ChatType.GROUP), timestamp: Date.now(), ...more }) as MeetingJoin & More

export const sendMeetingSignal = (code: string, payload: object): void => void MessageBuilder.send(code, payload)
