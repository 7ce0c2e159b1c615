import { execFileSync } from 'node:child_process'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'

// What only these scripts need is fetched for one run, so that no developer installs it with the project.
export async function withPackage<T>(spec: string, use: (folder: string) => T | Promise<T>): Promise<T> {
  const home = mkdtempSync(join(tmpdir(), 'assets-'))
  try {
    execFileSync('npm', ['install', '--prefix', home, '--no-audit', '--no-fund', '--ignore-scripts', spec])
    return await use(join(home, 'node_modules', spec.replace(/(?<=.)@[^@/]+$/, '')))
  } finally {
    rmSync(home, { recursive: true, force: true })
  }
}
