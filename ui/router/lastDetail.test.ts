import { expect, test } from 'vitest'
import { createMemoryHistory, createRouter, RouterView } from 'vue-router'
import { rememberDetailRoute, restoreDetailRoute } from './lastDetail'

test('a section opens with its last detail page, except by a link to another one or after a sign-out', async () => {
  const component = RouterView
  const router = createRouter({
    history: createMemoryHistory(),
    routes: [
      { path: '/', component },
      {
        path: '/index',
        component,
        children: [
          { path: 'chat', component },
          {
            path: 'friend',
            name: 'friends',
            component,
            beforeEnter: restoreDetailRoute,
            children: [
              { path: 'new', component },
              { path: ':id', component, meta: { isRestorable: true } },
            ],
          },
        ],
      },
    ],
  })
  router.afterEach(rememberDetailRoute)
  for (const [path, arrivesAt = path] of [
    ['/index/friend'],
    ['/index/friend/7'],
    ['/index/chat'],
    ['/index/friend', '/index/friend/7'],
    ['/index/chat'],
    ['/index/friend/new'],
    ['/index/chat'],
    ['/index/friend'],
    ['/index/friend/8'],
    ['/index/friend'],
    ['/index/chat'],
    ['/index/friend'],
    ['/index/friend/9'],
    ['/'],
    ['/index/friend'],
  ] as [string, string?][]) {
    await router.push(path)
    expect(router.currentRoute.value.path).toBe(arrivesAt)
  }
})
