import { messageError, messageWarning } from '@/constants/toasts'
import { hookTranslate } from '@/locales'
import { useUserStore } from '@/store/userStore'
import { createLatestGuard } from '@/utils/async'
import { MeetingApi } from '../api/MeetingApi'
import { useMeetingDrawerStore } from '../store/meetingDrawerStore'
import type { MeetingType } from '../types'
import { isMeetingEnded } from '../utils/meetingStatus'

interface MeetingToOpen {
  id: string
  type?: MeetingType
  /** The group in whose chat it is joined. */
  bisId?: string
}

const joins = createLatestGuard()

/** Joins a meeting, unless it has ended. Of two that are wanted quickly the last counts. */
export async function openMeetingWindow({ id, type = 'friend', bisId = '' }: MeetingToOpen): Promise<void> {
  if (!id) return
  joins.cancel()
  const isWanted = joins.start()
  const { user } = useUserStore()
  const isStillWanted = (): boolean => isWanted() && useUserStore().user?.id === user?.id
  try {
    const { status, endStatus } = await MeetingApi.get(id)
    if (!isStillWanted()) return
    if (isMeetingEnded(status, endStatus)) messageWarning(hookTranslate('plugins.meeting.messageCard.messages.ended'))
    else useMeetingDrawerStore().open({ meetingId: id, type, bisId })
  } catch (error) {
    console.error('Meeting not loaded:', error)
    if (isStillWanted()) messageError(hookTranslate('plugins.meeting.manage.detail.loadFailed'))
  }
}
