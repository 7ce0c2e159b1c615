import { createRouter, type RouteLocationResolvedGeneric } from 'vue-router'
import { AuthApi } from '@/api/AuthApi'
import { hasPendingPasswordChange } from '@/api/session'
import { messageInfo } from '@/constants/toasts'
import { hookTranslate } from '@/locales'
import { createHistory } from '@/view-logic/platform/history'
import { rememberDetailRoute } from './lastDetail'
import { loadPluginRoutes, processPluginRoutes } from './pluginRoutes'
import { routes } from './routes'

const PASSWORD_PAGE = '/index/system/pwd'

/** Leads signed-out users to the sign-in page, and users who must change their password to the password page. */
export function guard({
  path,
  name,
  matched,
}: Pick<RouteLocationResolvedGeneric, 'path' | 'name' | 'matched'>): string | true {
  // Only browsers have an address bar.
  if (import.meta.env.VITE_TYPE === 'WEB' && !matched.length) return '/index/chat'
  // The router ignores case, too.
  if (!AuthApi.getToken()) return path.toLowerCase().startsWith('/index') ? '/' : true
  return hasPendingPasswordChange() && name !== 'pwd' ? PASSWORD_PAGE : true
}

export const router = createRouter({
  history: createHistory(),
  routes: [...routes, ...processPluginRoutes(await loadPluginRoutes())],
})
router.beforeEach((to, { name }) => {
  const target = guard(to)
  // The click on a link had no visible effect: say why.
  if (target === PASSWORD_PAGE && name === 'pwd') messageInfo(hookTranslate('login.messages.changePassword'))
  return target
})
router.afterEach(rememberDetailRoute)
