import type { RouteRecordRaw } from 'vue-router'
import { hookTranslate } from '@/locales'
import { coming } from '@/views/coming'

const page = (path: string): RouteRecordRaw => {
  const titleKey = `plugins.tiqmail.routes.${path}`
  return { path, name: `tiqmail-${path}`, meta: { titleKey, title: hookTranslate(titleKey) }, ...coming(titleKey) }
}

export default [
  {
    path: '/index/tiqmail',
    name: 'tiqmail',
    redirect: '/index/tiqmail/inbox',
    children: ['inbox', 'outbox', 'drafts', 'compose', 'detail', 'trash', 'starred'].map(page),
  },
] satisfies RouteRecordRaw[]
