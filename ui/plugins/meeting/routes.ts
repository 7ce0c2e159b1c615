import type { RouteRecordRaw } from 'vue-router'
import { coming } from '@/views/coming'

const routes: RouteRecordRaw[] = [
  { path: '/index/meeting', redirect: '/index/meeting/call' },
  { path: '/index/meeting/call', name: 'meeting-call', component: () => import('./views/MeetingCallPage.vue') },
  {
    path: '/index/meeting/manage',
    children: [
      { path: '', name: 'meeting-manage', redirect: '/index/meeting/manage/schedule' },
      { path: 'schedule', name: 'meeting-manage-schedule', ...coming('plugins.meeting.manage.title') },
      { path: 'history', name: 'meeting-manage-history', ...coming('plugins.meeting.manage.title') },
    ],
  },
]

// Meetings need the desktop.
export default import.meta.env.VITE_TYPE === 'WEB' ? [] : routes
