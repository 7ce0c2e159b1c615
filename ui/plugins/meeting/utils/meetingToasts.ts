/** Meeting events that are announced to all participants. */
type MeetingToastEvent = 'closed' | 'screenUpdated' | 'masterUpdated'

const TOAST_DEDUPE_TTL_MS = 60_000

const shownToastKeys = new Set<string>()
const toastKey = (meetingId: string, event: MeetingToastEvent): string => `${event}:${meetingId}`

/** Suppresses the toast of this event for a minute, for example because the user caused it. */
export function recordMeetingToastShown(meetingId: string, event: MeetingToastEvent): void {
  const key = toastKey(meetingId, event)
  shownToastKeys.add(key)
  setTimeout(() => shownToastKeys.delete(key), TOAST_DEDUPE_TTL_MS)
}

export const clearMeetingToastRecord = (meetingId: string, event: MeetingToastEvent): void =>
  void shownToastKeys.delete(toastKey(meetingId, event))

/** Returns true once, then suppresses the toast of this event for a minute. */
export function shouldShowMeetingToast(meetingId: string, event: MeetingToastEvent): boolean {
  if (shownToastKeys.has(toastKey(meetingId, event))) return false
  recordMeetingToastShown(meetingId, event)
  return true
}
