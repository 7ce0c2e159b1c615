import type { Group } from '@/types'
import { mountModalApp } from '@/view-logic/platform/mountModalApp'
import AnnouncementModal from './AnnouncementModal.vue'
import EditNameModal from './EditNameModal.vue'

export function handleEditAnnouncement(group: Group): void {
  mountModalApp(AnnouncementModal, { group })
}

export function showEditName(group: Group): void {
  mountModalApp(EditNameModal, { group })
}
