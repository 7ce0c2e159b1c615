import { existsSync, readdirSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'

const root = join(import.meta.dirname, '..')

/** Images that don't come from an installed package. */
const ASSETS = { 'Fluent Emoji': 'ui/assets/faces/LICENSE.md', Lucide: 'ui/assets/icons/LICENSE.md' }

/** Packages that are shipped with their dependencies. */
const WITH_DEPENDENCIES = ['livekit-client', 'electron-updater']

const PACKAGE = /^.*\/node_modules\/(?:@[^/]+\/)?[^/]+/
const LICENCE = /^(licen[cs]e|copying|notice)/i

const escapeHtml = (text: string): string => text.replaceAll('&', '&amp;').replaceAll('<', '&lt;')

const section = (name: string, text: string): string => `<h2>${escapeHtml(name)}</h2>\n<pre>${escapeHtml(text)}</pre>\n`

const readPackage = (folder: string) => JSON.parse(readFileSync(join(folder, 'package.json'), 'utf8'))
const installedAt = (name: string): string => join(root, 'node_modules', name).replaceAll('\\', '/')

/** Adds the folders of a package and of all that it depends on. */
function addWithDependencies(name: string, folders: Set<string>): void {
  const folder = installedAt(name)
  if (!existsSync(folder)) return
  folders.add(folder)
  for (const dependency of Object.keys(readPackage(folder).dependencies ?? {})) {
    if (!folders.has(installedAt(dependency))) addWithDependencies(dependency, folders)
  }
}

function describePackage(folder: string): string {
  const { name, version, license, author } = readPackage(folder)
  const files = readdirSync(folder).filter((file) => LICENCE.test(file))
  const texts = files.map((file) => readFileSync(join(folder, file), 'utf8').trim())
  return section(`${name} ${version}`, texts.join('\n\n') || `${license}, © ${author?.name ?? author ?? name}`)
}

/** Writes a page with the licences of all packages that contain these modules, and of the images. */
export function writeLicences(file: string, modules: readonly string[]): void {
  const folders = new Set(modules.flatMap((module) => PACKAGE.exec(module.replaceAll('\\', '/'))?.[0] ?? []))
  for (const name of WITH_DEPENDENCIES) if (folders.has(installedAt(name))) addWithDependencies(name, folders)
  const packages = [...folders].filter((folder) => existsSync(join(folder, 'package.json'))).sort()
  const assets = Object.entries(ASSETS).map(([name, path]) => section(name, readFileSync(join(root, path), 'utf8')))
  const page = `<!doctype html>
<meta charset="utf-8" />
<meta name="color-scheme" content="light dark" />
<title>Licences</title>
<style>
  body { max-width: 80ch; margin: 2em auto; font-family: sans-serif }
  pre { white-space: pre-wrap }
</style>
<h1>Licences</h1>
${packages.map(describePackage).join('')}${assets.join('')}`
  writeFileSync(file, page)
}
