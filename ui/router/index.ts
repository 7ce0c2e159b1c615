import { createRouter, createWebHashHistory, type RouteLocationNormalized, type RouteRecordRaw } from 'vue-router'
import { AuthApi } from '@/api/AuthApi'
import { hasPendingPasswordChange } from '@/api/session'
import { loadPluginRoutes, processPluginRoutes } from './pluginRoutes'
import { routes } from './routes'

const PASSWORD_PAGE = '/index/system/pwd'

/** Keeps signed-out windows at the door, and whoever must change the password on the password page. */
export function guard(to: Pick<RouteLocationNormalized, 'path'>): string | true {
  // Compared as the router matches: without regard to case, and with a slash at the end or none.
  const target = to.path.toLowerCase().replace(/(?<=.)\/+$/, '')
  if (!AuthApi.getToken()) return target === '/index' || target.startsWith('/index/') ? '/' : true
  return hasPendingPasswordChange() && target !== PASSWORD_PAGE ? PASSWORD_PAGE : true
}

export function createAppRouter(tree: readonly RouteRecordRaw[]) {
  const created = createRouter({ history: createWebHashHistory(), routes: tree })
  created.beforeEach(guard)
  return created
}

const grafted = processPluginRoutes(await loadPluginRoutes(), routes)
export const router = createAppRouter([...routes, ...grafted])
