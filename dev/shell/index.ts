import Module from 'node:module'
import * as electron from './electron'
import { runForParent } from './remote'

export * from './electron'

// The built host finds this module as a package beside it, but the update client is elsewhere and would find Electron's own.
const loader = Module as unknown as { _load: (name: string, ...rest: unknown[]) => unknown }
const load = loader._load
loader._load = (name, ...rest) => (name === 'electron' ? electron : load(name, ...rest))

runForParent(electron)
