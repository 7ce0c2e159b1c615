import type { RouteRecordRaw } from 'vue-router'
import { coming } from '@/views/coming'

export default [
  { path: '/index/oauth2', name: 'oauth2', ...coming('plugins.oauth2.sidebar.title') },
  { path: '/index/client', name: 'client', ...coming('plugins.oauth2.client.pageTitle') },
  { path: '/checkLogin', name: 'checkLogin', ...coming('plugins.oauth2.sidebar.title') },
] satisfies RouteRecordRaw[]
