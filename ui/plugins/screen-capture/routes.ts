import type { RouteRecordRaw } from 'vue-router'

export default [
  { path: '/cutWin32', meta: { standalone: true }, component: () => import('./views/CutWin32.vue') },
  { path: '/cutLinux', meta: { standalone: true }, component: () => import('./views/CutLinux.vue') },
] satisfies RouteRecordRaw[]
