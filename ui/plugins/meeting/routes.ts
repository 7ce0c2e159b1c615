import type { RouteRecordRaw } from 'vue-router'

const routes: RouteRecordRaw[] = [
  { path: '/index/meeting', redirect: '/index/meeting/call' },
  { path: '/index/meeting/call', name: 'meeting-call', component: () => import('./views/MeetingCallPage.vue') },
  {
    path: '/index/meeting/manage',
    component: () => import('./views/MeetingManageLayout.vue'),
    children: [
      { path: '', name: 'meeting-manage', redirect: '/index/meeting/manage/schedule' },
      {
        path: 'schedule',
        name: 'meeting-manage-schedule',
        component: () => import('./views/MeetingScheduleView.vue'),
      },
      { path: 'history', name: 'meeting-manage-history', component: () => import('./views/MeetingHistoryView.vue') },
    ],
  },
]

// The browser client has no meeting pages: it joins meetings from chats.
export default import.meta.env.VITE_TYPE === 'WEB' ? [] : routes
