import { execFileSync } from 'node:child_process'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'

// Downloads a package for one run, as only these scripts need it.
export async function withPackage<T>(spec: string, use: (folder: string) => T | Promise<T>): Promise<T> {
  const home = mkdtempSync(join(tmpdir(), 'assets-'))
  try {
    execFileSync('npm', ['install', '--prefix', home, '--no-audit', '--no-fund', '--ignore-scripts', spec])
    return await use(join(home, 'node_modules', spec.replace(/(?<=.)@[^@/]+$/, '')))
  } finally {
    rmSync(home, { recursive: true, force: true })
  }
}
