import { mountModalApp } from '@/view-logic/platform/mountModalApp'
import GroupModal from './GroupModal.vue'

let close = (): void => {}

/** Opens the card of a group in place of an open one. `showSend` adds a button for the group's chat. */
export function showGroup(groupId: string, showSend = false): void {
  if (!groupId) return
  close()
  close = mountModalApp(GroupModal, { groupId, showSend }, { withRouter: true })
}
