import { ElMessageBox } from 'element-plus'
import type { Ref } from 'vue'
import { messageSuccess } from '@/constants/toasts'
import { hookTranslate } from '@/locales'
import { showApiErrorMessage } from '@/view-logic/platform/showApiErrorMessage'
import { useScopedConfirm } from '@/view-logic/platform/useScopedConfirm'
import { MeetingApi } from '../api/MeetingApi'
import type { MeetingLeaveReason } from '../types'
import { clearMeetingToastRecord, recordMeetingToastShown } from '../utils/meetingToasts'
import type { MeetingRoles } from './useMeetingRoles'

interface ExitOptions {
  meetingId: string
  roles: MeetingRoles
  isEnding: Ref<boolean>
  performLeave: (reason?: MeetingLeaveReason) => void
}

const text = (name: string): string => hookTranslate(`plugins.meeting.index.leaveDialog.${name}`)

/** Asks the host whether to leave temporarily or to end the meeting. Undefined if they cancel. */
const askHost = (): Promise<'host-temp-leave' | 'host-end' | undefined> =>
  ElMessageBox.confirm(text('message'), text('title'), {
    type: 'warning',
    distinguishCancelAndClose: true,
    cancelButtonText: text('endMeeting'),
    cancelButtonType: 'danger',
    confirmButtonText: text('tempLeave'),
    confirmButtonType: 'default',
  }).then(
    () => 'host-temp-leave',
    (answer: unknown) => (answer === 'cancel' ? 'host-end' : undefined),
  )

export function useMeetingExit({ meetingId, roles: { isHost }, isEnding, performLeave }: ExitOptions) {
  let isExiting = false
  const scopedConfirm = useScopedConfirm()

  /** Ends the meeting for all participants. Returns false if the server refuses. */
  async function finalizeMeetingEnd(): Promise<boolean> {
    recordMeetingToastShown(meetingId, 'closed')
    isEnding.value = true
    try {
      await MeetingApi.endMeeting(meetingId)
      messageSuccess(hookTranslate('plugins.meeting.index.messages.endMeetingSuccess'))
      return true
    } catch (error) {
      clearMeetingToastRecord(meetingId, 'closed')
      console.error('End meeting failed:', error)
      showApiErrorMessage(error, 'plugins.meeting.index.messages.operateFailed')
      return false
    } finally {
      isEnding.value = false
    }
  }

  async function handleExit(): Promise<void> {
    if (isExiting) return
    if (!isHost.value) return performLeave()
    isExiting = true
    const answer = await scopedConfirm(askHost)
    if (answer === 'host-temp-leave' || (answer === 'host-end' && (await finalizeMeetingEnd()))) performLeave(answer)
    isExiting = false
  }

  return { handleExit }
}
