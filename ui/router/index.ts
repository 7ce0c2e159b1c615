import { createRouter, createWebHashHistory, type RouteLocationResolvedGeneric } from 'vue-router'
import { AuthApi } from '@/api/AuthApi'
import { hasPendingPasswordChange } from '@/api/session'
import { messageInfo } from '@/constants/toasts'
import { hookTranslate } from '@/locales'
import { rememberDetailRoute } from './lastDetail'
import { loadPluginRoutes, processPluginRoutes } from './pluginRoutes'
import { routes } from './routes'

const PASSWORD_PAGE = '/index/system/pwd'

/** Keeps signed-out windows at the door, and whoever must change the password on the password page. */
export function guard({
  path,
  name,
  matched,
}: Pick<RouteLocationResolvedGeneric, 'path' | 'name' | 'matched'>): string | true {
  // Only a browser's users can write into the address.
  if (import.meta.env.VITE_TYPE === 'WEB' && !matched.length) return '/index/chat'
  // Paths match without regard to case.
  if (!AuthApi.getToken()) return path.toLowerCase().startsWith('/index') ? '/' : true
  return hasPendingPasswordChange() && name !== 'pwd' ? PASSWORD_PAGE : true
}

export const router = createRouter({
  history: createWebHashHistory(),
  routes: [...routes, ...processPluginRoutes(await loadPluginRoutes())],
})
router.beforeEach((to, { name }) => {
  const way = guard(to)
  // The page stays, and nothing else would answer the press.
  if (way === PASSWORD_PAGE && name === 'pwd') messageInfo(hookTranslate('login.messages.changePassword'))
  return way
})
router.afterEach(rememberDetailRoute)
