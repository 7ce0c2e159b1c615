import { existsSync, readdirSync, readFileSync, statSync } from 'node:fs'
import { dirname, join, relative } from 'node:path'

const root = process.argv[2] ?? join(import.meta.dirname, '..')

/** The layers of `ui/`, lowest first: a file may import from its own layer and from lower ones. */
const LAYERS: [name: string, files: RegExp][] = [
  ['types, enum, constants', /^ui\/(types|enum|constants)\//],
  ['config, locales, utils', /^ui\/(config|locales|utils)\//],
  ['plug-in registry', /^ui\/plugins\/[^/]+$/],
  ['api', /^ui\/api\//],
  ['store', /^ui\/store\//],
  ['view-logic', /^ui\/view-logic\//],
  ['components', /^ui\/components\//],
  ['views', /^ui\/views\//],
  ['plug-ins: types, utils, api', /^ui\/plugins\/[^/]+\/(types|enum|constants|utils|api)[./]/],
  ['plug-ins: stores', /^ui\/plugins\/[^/]+\/store\//],
  ['plug-ins: views', /^ui\/plugins\/[^/]+\/(?!(index|routes)\.ts$)/],
  ['plug-ins: registration', /^ui\/plugins\//],
  ['router', /^ui\/router\//],
  ['core', /^ui\/core\./],
  ['App, main', /^ui\/(App|main)\./],
]

/** What each folder may import from. Host and pages share only the bridge. */
const NEIGHBOURS: Record<string, string[]> = { ui: ['ui', 'bridge'], host: ['host', 'bridge'], bridge: ['bridge'] }

const IMPORT = /^(?:import|export)\s(type\s)?[^'"]*?\sfrom\s'([^']+)'|^import\s'([^']+)'|\bimport\('([^']+)'\)/gm

interface Import {
  from: string
  line: number
  to: string
  kind: 'value' | 'type' | 'later'
}

function* sourceFiles(folder: string): Generator<string> {
  for (const entry of readdirSync(join(root, folder), { withFileTypes: true })) {
    const path = `${folder}/${entry.name}`
    if (entry.isDirectory()) yield* sourceFiles(path)
    else if (/\.(ts|vue)$/.test(path) && !/(\.test|\.d)\.ts$/.test(path)) yield path
  }
}

/** Returns the imported file or package, or undefined if it contains no code. */
function resolve(from: string, name: string): string | undefined {
  if (!/^(\.|@\/)/.test(name)) return `node_modules/${name}`
  const path = name.startsWith('@/') ? join(root, 'ui', name.slice(2)) : join(root, dirname(from), name)
  const file = [path, `${path}.ts`, `${path}.vue`, `${path}/index.ts`].find(
    (candidate) => existsSync(candidate) && statSync(candidate).isFile(),
  )
  return file && /\.(ts|vue)$/.test(file) ? relative(root, file).replaceAll('\\', '/') : undefined
}

function importsOf(from: string): Import[] {
  const text = readFileSync(join(root, from), 'utf8')
  return [...text.matchAll(IMPORT)].flatMap(({ index, 1: type, 2: names, 3: effect, 4: later }) => {
    const to = resolve(from, names ?? effect ?? later ?? '')
    const line = text.slice(0, index).split('\n').length
    return to ? [{ from, line, to, kind: type ? 'type' : later ? 'later' : 'value' }] : []
  })
}

const imports = new Map(
  [...Object.keys(NEIGHBOURS), 'dev', 'test']
    .filter((room) => existsSync(join(root, room)))
    .flatMap((room) => [...sourceFiles(room)].map((file) => [file, importsOf(file)] as const)),
)

const layerOf = (file: string): number => LAYERS.findIndex(([, files]) => files.test(file))
const nameOf = (layer: number): string => LAYERS[layer]?.[0] ?? 'a folder without a line'
const pluginOf = (file: string): string | undefined => /^ui\/plugins\/([^/]+)\//.exec(file)?.[1]

function brokenRule({ from, to, kind }: Import): string | undefined {
  const [room = '', otherRoom = ''] = [from.split('/')[0], to.split('/')[0]]
  if (!(room in NEIGHBOURS) || otherRoom === 'node_modules') return undefined
  if (!NEIGHBOURS[room]?.includes(otherRoom)) return `${room} may only know ${NEIGHBOURS[room]?.join(' and ')}`
  const [plugin, other] = [pluginOf(from), pluginOf(to)]
  if (plugin && other && plugin !== other) return 'plug-ins do not know each other'
  const [layer, below] = [layerOf(from), layerOf(to)]
  if (room !== 'ui' || otherRoom !== 'ui' || kind === 'type' || (layer >= 0 && below >= 0 && below <= layer))
    return undefined
  return `"${nameOf(layer)}" comes before "${nameOf(below)}"`
}

/** Returns all files that are loaded together with a file. */
function loadedWith(file: string, found = new Set<string>()): Set<string> {
  if (found.has(file)) return found
  found.add(file)
  for (const { to, kind } of imports.get(file) ?? []) if (kind === 'value') loadedWith(to, found)
  return found
}

/** All plug-ins are registered at the start: modules that only one of them needs must be imported dynamically. */
function findBallast(): string[] {
  const start = loadedWith('ui/main.ts')
  return [...imports.keys()]
    .filter((file) => /^ui\/plugins\/[^/]+\/(index|routes)\.ts$/.test(file))
    .flatMap((file) =>
      [...loadedWith(file)]
        .filter((part) => /^node_modules|\.vue$/.test(part) && !start.has(part))
        .map((part) => `${file} loads ${part} at every start: a registration takes views and libraries by import()`),
    )
}

/** Reports each import cycle once, by the import that closes it. Types count as well. */
function findCircles(): string[] {
  const circles: string[] = []
  const done = new Set<string>()
  const visit = (file: string, trail: string[]): void => {
    if (done.has(file)) return
    for (const { to, line, kind } of imports.get(file) ?? []) {
      const start = [...trail, file].indexOf(to)
      if (kind === 'later') continue
      if (start < 0) visit(to, [...trail, file])
      else circles.push(`${file}:${line} closes a circle: ${[...trail, file].slice(start).join(' > ')} > ${to}`)
    }
    done.add(file)
  }
  for (const file of imports.keys()) visit(file, [])
  return circles
}

const broken = [...imports.values()].flat().flatMap((entry) => {
  const rule = brokenRule(entry)
  return rule ? [`${entry.from}:${entry.line} imports ${entry.to}: ${rule}`] : []
})
const faults = [...broken, ...findCircles(), ...findBallast()]
for (const fault of faults) console.error(fault)
if (faults.length) process.exitCode = 1
else console.log(`${imports.size} files import in order.`)
