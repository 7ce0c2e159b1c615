import type { PluginModule } from './plugins'
import { registerPlugins } from './plugins'

const PLUGINS = [
  'ai',
  'cloud-disk',
  'files',
  'map',
  'meeting',
  'oauth2',
  'screen-capture',
  'solitaire',
  'user-video',
  'tiqmail',
]

const modules = import.meta.glob<PluginModule>('./plugins/*/index.ts', { eager: true })
registerPlugins(PLUGINS.flatMap((name) => modules[`./plugins/${name}/index.ts`] ?? []))

export { router } from './router'
