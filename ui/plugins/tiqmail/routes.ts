import type { Component } from 'vue'
import type { RouteLocation, RouteRecordRaw } from 'vue-router'
import { hookTranslate } from '@/locales'

/** A page with `isStep` has a back button, which leads to the page that opened it. */
const page = (path: string, component: () => Promise<Component>, isStep = false) => {
  const titleKey = `plugins.tiqmail.routes.${path}`
  return { path, name: `tiqmail-${path}`, meta: { titleKey, title: hookTranslate(titleKey), isStep }, component }
}

export default [
  {
    path: '/index/tiqmail',
    name: 'tiqmail',
    redirect: '/index/tiqmail/inbox',
    component: () => import('./views/Index.vue'),
    children: [
      page('inbox', () => import('./views/Inbox.vue')),
      page('outbox', () => import('./views/Outbox.vue')),
      page('drafts', () => import('./views/Drafts.vue')),
      page('trash', () => import('./views/Trash.vue')),
      page('starred', () => import('./views/Starred.vue')),
      {
        ...page('compose', () => import('./views/Compose.vue'), true),
        props: ({ query }: RouteLocation) => ({ id: query.id, reply: query.reply, forward: query.forward }),
      },
      {
        ...page('detail', () => import('./views/Detail.vue'), true),
        props: ({ query }: RouteLocation) => ({ id: query.id, type: query.type }),
      },
    ],
  },
] satisfies RouteRecordRaw[]
