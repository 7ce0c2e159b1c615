import type { RouteRecordRaw } from 'vue-router'
import { routes } from './routes'

const PLUGINS_WITH_PAGES = ['cloud-disk', 'files', 'meeting', 'oauth2', 'screen-capture', 'tiqmail']

const tables = import.meta.glob<unknown>('../plugins/*/routes.ts', { import: 'default' })

/** The records of all plug-ins' route tables, in the fixed order of the plug-ins. */
export async function loadPluginRoutes(): Promise<RouteRecordRaw[]> {
  const records: RouteRecordRaw[] = []
  try {
    const loaded = await Promise.all(PLUGINS_WITH_PAGES.map((name) => tables[`../plugins/${name}/routes.ts`]?.()))
    for (const table of loaded) if (Array.isArray(table)) records.push(...table)
  } catch (error) {
    console.error('加载插件路由失败:', error)
  }
  return records
}

/**
 * Puts the records under "/index" into the main frame, and returns the new top-level records: stand-alone ones as they
 * are, all others in one group for each first segment of their paths.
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
