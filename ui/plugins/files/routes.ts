import type { RouteRecordRaw } from 'vue-router'

export default [{ path: '/index/files', component: () => import('./views/FilesPage.vue') }] satisfies RouteRecordRaw[]
