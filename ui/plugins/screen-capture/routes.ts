import type { RouteRecordRaw } from 'vue-router'
import { coming } from '@/views/coming'

export default [
  { path: '/cutWin32', ...coming('plugins.screenCapture.pluginTitle') },
  { path: '/cutLinux', ...coming('plugins.screenCapture.pluginTitle') },
] satisfies RouteRecordRaw[]
