import Module from 'node:module'
import * as electron from './electron'
import { runForParent } from './remote'

export * from './electron'

// The built host imports this module from the folder beside it. `electron-updater` is outside: it would load Electron's npm
// package.
const loader = Module as unknown as { _load: (name: string, ...rest: unknown[]) => unknown }
const load = loader._load
loader._load = (name, ...rest) => (name === 'electron' ? electron : load(name, ...rest))

runForParent(electron)
