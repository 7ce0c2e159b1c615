/** What a meeting tells everybody who is in it. */
type MeetingToastEvent = 'closed' | 'screenUpdated' | 'masterUpdated'

const TOAST_DEDUPE_TTL_MS = 60_000

const shownToastKeys = new Set<string>()
const toastKey = (meetingId: string, event: MeetingToastEvent): string => `${event}:${meetingId}`

/** Nobody needs to be told for a while: they did it themselves, or have heard of it. */
export function recordMeetingToastShown(meetingId: string, event: MeetingToastEvent): void {
  const key = toastKey(meetingId, event)
  shownToastKeys.add(key)
  setTimeout(() => shownToastKeys.delete(key), TOAST_DEDUPE_TTL_MS)
}

export const clearMeetingToastRecord = (meetingId: string, event: MeetingToastEvent): void =>
  void shownToastKeys.delete(toastKey(meetingId, event))

/** Whether to tell it now; from then on it has been told. */
export function shouldShowMeetingToast(meetingId: string, event: MeetingToastEvent): boolean {
  if (shownToastKeys.has(toastKey(meetingId, event))) return false
  recordMeetingToastShown(meetingId, event)
  return true
}
