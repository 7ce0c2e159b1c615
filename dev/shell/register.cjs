// `node -r dev/shell/register.cjs HOST` runs a host that was built for Electron, with this folder as 'electron'.
const Module = require('node:module')
require('tsx/cjs')
const electron = require('./electron.ts')
require('./remote.ts').runForParent(electron)

const load = Module._load
Module._load = (name, ...rest) => (name === 'electron' ? electron : load(name, ...rest))

globalThis.electronStandIn = electron
const names = Object.keys(electron).join(', ')
const source = `export const { ${names} } = globalThis.electronStandIn; export default globalThis.electronStandIn`
const address = `data:text/javascript,${encodeURIComponent(source)}`
const hooks = `export const resolve = (name, context, next) =>
  name === 'electron' ? { url: ${JSON.stringify(address)}, shortCircuit: true } : next(name, context)`
Module.register(`data:text/javascript,${encodeURIComponent(hooks)}`)
