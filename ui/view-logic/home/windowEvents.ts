import { isSendingFiles } from '@/api/FetchRequest'
import { useChatStore } from '@/store/chatStore'
import { holdSendingTimeouts, isWaitingForAnyEcho, restartSendingTimeouts } from '@/store/services/sendingTimeouts'
import { useWsStore } from '@/store/wsStore'
import type { IWindowControl } from '@/view-logic/platform/windowControl'

const RESUME_CHECK_DELAY_MS = 5000

let subscribed = false

/** Handles sleep, resume, blur and focus events. Subscribes once per page: the window control has no way to unsubscribe. */
export function setupWindowEvents(windowControl: IWindowControl): void {
  if (subscribed) return
  subscribed = true
  const connection = useWsStore()

  windowControl.onResume(() => {
    connection.setSleep(false)
    restartSendingTimeouts()
    // The network needs some time after a sleep.
    if (!windowControl.isWeb || !connection.wsApi.isOpen()) setTimeout(connection.checkStatus, RESUME_CHECK_DELAY_MS)
  })
  windowControl.onSleep(() => {
    connection.setSleep(true)
    holdSendingTimeouts()
    if (!windowControl.isWeb) connection.close()
  })
  // Warn before the tab closes while messages or files are being sent: what the server doesn't have ends with the tab.
  const warn = (event: Event): void => {
    if (isWaitingForAnyEcho() || isSendingFiles()) event.preventDefault()
  }
  if (windowControl.isWeb) addEventListener('beforeunload', warn)
  connection.setBlur(!document.hasFocus())
  windowControl.onBlur(() => connection.setBlur(true))
  windowControl.onFocus(() => {
    connection.setBlur(false)
    useChatStore().handleReceipt()
  })
}
