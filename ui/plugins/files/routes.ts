import type { RouteRecordRaw } from 'vue-router'
import { coming } from '@/views/coming'

export default [{ path: '/index/files', ...coming('plugins.files.index.title') }] satisfies RouteRecordRaw[]
