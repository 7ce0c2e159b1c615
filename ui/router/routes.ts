import type { RouteRecordRaw } from 'vue-router'
import { coming } from '@/views/coming'

/** The route tree of the application itself; the plug-ins' routes are grafted into it. */
export const routes: RouteRecordRaw[] = [
  {
    path: '/index',
    name: 'Home',
    component: () => import('@/views/home/HomePage.vue'),
    children: [
      { path: 'chat', name: 'chatBox', component: () => import('@/views/chat/ChatPage.vue') },
      {
        path: 'friend',
        name: 'friendBox',
        ...coming('home.nav.friend'),
        children: [
          { path: 'validate', name: 'validate', ...coming('home.nav.friend') },
          { path: 'request-logs/mine', redirect: { name: 'validate' } },
          { path: 'request-logs/:friendId', name: 'friendRequestLogs', ...coming('home.nav.friend') },
          { path: ':id', name: 'user', ...coming('home.nav.friend') },
        ],
      },
      {
        path: 'dept',
        name: 'deptBox',
        ...coming('home.nav.department'),
        children: [{ path: ':id', name: 'dept', ...coming('home.nav.department') }],
      },
      {
        path: 'group',
        name: 'groupBox',
        ...coming('home.nav.group'),
        children: [
          { path: 'edit', name: 'edit', ...coming('home.nav.group') },
          { path: 'invite', name: 'invite', ...coming('home.nav.group') },
          { path: ':id', name: 'group', ...coming('home.nav.group') },
        ],
      },
      { path: 'collect', name: 'collectBox', ...coming('home.nav.collect') },
      { path: 'ai', name: 'ai', ...coming('home.nav.ai') },
      {
        path: 'system',
        name: 'systemBox',
        component: () => import('@/views/system/SystemSettingsLayout.vue'),
        children: [
          { path: 'user', name: 'sys-user', ...coming('sys.menu.profile') },
          { path: 'pwd', name: 'pwd', component: () => import('@/views/system/PasswordPage.vue') },
          { path: 'devices', name: 'devices', component: () => import('@/views/system/DevicesPage.vue') },
          { path: 'info', name: 'info', ...coming('sys.menu.info') },
          { path: 'setting', name: 'setting', ...coming('sys.menu.chat') },
          { path: 'language', name: 'language', ...coming('sys.menu.language') },
          { path: 'theme', name: 'theme', ...coming('sys.menu.theme') },
          { path: 'loginLog', name: 'loginLog', ...coming('sys.menu.loginLog') },
          { path: 'operLog', name: 'operLog', ...coming('sys.menu.operLog') },
          { path: 'message', name: 'messageQuery', ...coming('sys.menu.message') },
          { path: 'sensitiveWord', name: 'sensitiveWord', ...coming('sys.menu.sensitive') },
          { path: 'mcpClient', name: 'mcpClient', ...coming('sys.menu.mcpClient') },
        ],
      },
    ],
  },
  { path: '/', name: 'login', component: () => import('@/views/login/LoginPage.vue') },
  { path: '/register', name: 'register', component: () => import('@/views/login/RegisterPage.vue') },
]
