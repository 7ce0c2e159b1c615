import { useChatStore } from '@/store/chatStore'
import { useUserStore } from '@/store/userStore'
import { useWsStore } from '@/store/wsStore'
import type { IWindowControl } from '@/view-logic/platform/windowControl'

const RESUME_CHECK_DELAY_MS = 5000

let subscribed = false

/**
 * Follows the host's sleep, resume, blur and focus events. The window control can't take a subscription back, so the
 * page keeps one set of them; between two sign-ins they only keep the flags.
 */
export function setupWindowEvents(windowControl: IWindowControl): void {
  if (subscribed) return
  subscribed = true
  const connection = useWsStore()
  const chats = useChatStore()
  const people = useUserStore()

  windowControl.onResume(() => {
    connection.setSleep(false)
    if (windowControl.isWeb && connection.wsApi.isOpen()) return
    // The network needs a moment after a sleep.
    setTimeout(() => people.user && connection.checkStatus(), RESUME_CHECK_DELAY_MS)
  })
  windowControl.onSleep(() => {
    connection.setSleep(true)
    if (!windowControl.isWeb) connection.close()
  })
  windowControl.onBlur(() => connection.setBlur(true))
  windowControl.onFocus(() => {
    connection.setBlur(false)
    if (people.user) chats.handleReceipt()
  })
}
