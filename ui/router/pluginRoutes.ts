import type { RouteRecordRaw } from 'vue-router'
import { routes } from './routes'

const tables = import.meta.glob<unknown>('../plugins/*/routes.ts', { import: 'default' })

/** Loads the routes of all plug-ins. If one file fails to load, only its pages are missing. */
export async function loadPluginRoutes(): Promise<RouteRecordRaw[]> {
  const loaded = await Promise.all(
    Object.entries(tables).map(async ([file, load]): Promise<RouteRecordRaw[]> => {
      try {
        const table = await load()
        if (Array.isArray(table)) return table
        throw new Error('The default export is no list of routes')
      } catch (error) {
        console.error('加载插件路由失败:', file, error)
        return []
      }
    }),
  )
  return loaded.flat()
}

/**
 * Adds the records under "/index" to the main frame. Returns the new top-level records: standalone ones unchanged, the
 * others grouped by the first segment of their paths.
 */
export function processPluginRoutes(records: readonly RouteRecordRaw[], tree = routes): RouteRecordRaw[] {
  const frame = tree.find(({ path }) => path === '/index')
  const top: RouteRecordRaw[] = []
  const groups = new Map<string, RouteRecordRaw[]>()
  for (const record of records) {
    const [first, ...rest] = record.path.split('/').filter(Boolean)
    const child = { ...record, path: rest.join('/') }
    const group = groups.get(first ?? '')
    if (record.meta?.standalone) top.push(record)
    else if (first === 'index') frame?.children?.push(child)
    else if (group) group.push(child)
    else if (first) {
      const children = [child]
      groups.set(first, children)
      top.push({ path: `/${first}`, name: `${first}-group`, children })
    }
  }
  return top
}
