import type { RouteRecordRaw } from 'vue-router'
import { restoreDetailRoute } from './lastDetail'

/** The client's own routes. `processPluginRoutes` adds those of the plug-ins. */
export const routes: RouteRecordRaw[] = [
  {
    path: '/index',
    name: 'Home',
    component: () => import('@/views/home/Home.vue'),
    children: [
      { path: 'chat', name: 'chatBox', component: () => import('@/views/chat/ChatPage.vue') },
      {
        path: 'friend',
        name: 'friendBox',
        component: () => import('@/views/friend/FriendListPage.vue'),
        beforeEnter: restoreDetailRoute,
        children: [
          { path: 'validate', name: 'validate', component: () => import('@/views/friend/FriendRequestsHub.vue') },
          { path: 'request-logs/mine', redirect: { name: 'validate' } },
          {
            path: 'request-logs/:friendId',
            name: 'friendRequestLogs',
            component: () => import('@/views/friend/FriendRequestLogs.vue'),
            props: true,
            meta: { isRestorable: true },
          },
          {
            path: ':id',
            name: 'user',
            component: () => import('@/views/friend/UserInfo.vue'),
            props: true,
            meta: { isRestorable: true },
          },
        ],
      },
      {
        path: 'dept',
        name: 'deptBox',
        component: () => import('@/views/dept/DeptTreePage.vue'),
        beforeEnter: restoreDetailRoute,
        children: [
          {
            path: ':id',
            name: 'dept',
            component: () => import('@/views/dept/DeptInfo.vue'),
            props: true,
            meta: { isRestorable: true },
          },
        ],
      },
      {
        path: 'group',
        name: 'groupBox',
        component: () => import('@/views/group/GroupListPage.vue'),
        beforeEnter: restoreDetailRoute,
        children: [
          {
            path: 'edit',
            name: 'edit',
            component: () => import('@/views/group/GroupEditPage.vue'),
            props: ({ query }) => ({ id: query.id }),
            meta: { isStep: true },
          },
          {
            path: 'invite',
            name: 'invite',
            component: () => import('@/views/group/GroupInviteReviewPage.vue'),
            props: ({ query }) => ({ id: query.id }),
            meta: { isStep: true },
          },
          {
            path: ':id',
            name: 'group',
            component: () => import('@/views/group/GroupInfoPage.vue'),
            props: true,
            meta: { isRestorable: true },
          },
        ],
      },
      { path: 'collect', name: 'collectBox', component: () => import('@/views/collect/CollectPage.vue') },
      { path: 'ai', name: 'ai', component: () => import('@/plugins/ai/views/AiChatView.vue') },
      {
        path: 'system',
        name: 'systemBox',
        component: () => import('@/views/system/SystemSettingsLayout.vue'),
        children: [
          { path: 'user', name: 'sys-user', component: () => import('@/views/system/ProfilePage.vue') },
          { path: 'pwd', name: 'pwd', component: () => import('@/views/system/PasswordPage.vue') },
          { path: 'devices', name: 'devices', component: () => import('@/views/system/DevicesPage.vue') },
          { path: 'info', name: 'info', component: () => import('@/views/system/SystemInfoPage.vue') },
          { path: 'setting', name: 'setting', component: () => import('@/views/system/ChatSettingsPage.vue') },
          { path: 'language', name: 'language', component: () => import('@/views/system/LanguagePage.vue') },
          { path: 'theme', name: 'theme', component: () => import('@/views/system/ThemePage.vue') },
          { path: 'loginLog', name: 'loginLog', component: () => import('@/views/system/LoginLogPage.vue') },
          { path: 'operLog', name: 'operLog', component: () => import('@/views/system/OperLogPage.vue') },
          { path: 'message', name: 'messageQuery', component: () => import('@/views/system/MessageQueryPage.vue') },
          { path: 'sensitiveWord', name: 'sensitiveWord', component: () => import('@/views/system/SensitiveWord.vue') },
          { path: 'mcpClient', name: 'mcpClient', component: () => import('@/views/system/McpClientPage.vue') },
        ],
      },
    ],
  },
  { path: '/', name: 'login', component: () => import('@/views/login/Login.vue') },
  { path: '/register', name: 'register', component: () => import('@/views/login/Register.vue') },
]
