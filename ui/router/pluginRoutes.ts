import type { RouteRecordRaw } from 'vue-router'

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
 * Puts the records under "/index" into the main frame of the given tree, and returns the new top-level records:
 * stand-alone ones as they are, all others in one group for each first segment of their paths.
 */
export function processPluginRoutes(records: readonly RouteRecordRaw[], tree: readonly RouteRecordRaw[]): RouteRecordRaw[] {
  const frame = tree.find((route) => route.path === '/index')
  const top: RouteRecordRaw[] = []
  const groups = new Map<string, RouteRecordRaw[]>()
  for (const record of records) {
    const [first, ...rest] = record.path.split('/').filter(Boolean)
    const child = { ...record, path: rest.join('/') }
    if (record.meta?.standalone) top.push(record)
    else if (first === 'index') frame?.children?.push(child)
    else if (first) {
      const children = groups.get(first)
      if (children) children.push(child)
      else {
        const group = [child]
        groups.set(first, group)
        top.push({ path: `/${first}`, name: `${first}-group`, children: group })
      }
    }
  }
  return top
}
