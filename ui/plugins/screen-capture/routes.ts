import type { RouteRecordRaw } from 'vue-router'
import { coming } from '@/views/coming'

export default [
  { path: '/cutWin32', meta: { standalone: true }, ...coming('plugins.screenCapture.pluginTitle') },
  { path: '/cutLinux', meta: { standalone: true }, ...coming('plugins.screenCapture.pluginTitle') },
] satisfies RouteRecordRaw[]
