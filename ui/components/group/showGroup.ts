import { mountModalApp } from '@/view-logic/platform/mountModalApp'
import GroupModal from './GroupModal.vue'

let close = (): void => {}

/** Opens the card of a group; `showSend` offers its chat there. Pressed twice, it opens once. */
export function showGroup(groupId: string, showSend = false): void {
  if (!groupId) return
  close()
  close = mountModalApp(GroupModal, { groupId, showSend }, { withRouter: true })
}
