import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { existsSync, mkdtempSync, readFileSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { prepareBrowser } from './browser'

const reports = mkdtempSync(join(tmpdir(), 'reports-'))
const outcome = { passed: 0, failed: 0, code: 0 }

/** Runs one of the project's scripts; what it says is shown only when it fails. */
async function run(script: string, ...options: string[]): Promise<void> {
  const start = Date.now()
  const child = spawn('npm', ['run', '--silent', script, '--', ...options], { stdio: ['ignore', 'pipe', 'pipe'] })
  let output = ''
  for (const stream of [child.stdout, child.stderr]) {
    stream.on('data', (text: Buffer) => {
      output += text
    })
  }
  const [code] = await once(child, 'close')
  const { passed, failed } = count(script, code)
  outcome.passed += passed
  outcome.failed += failed
  outcome.code ||= code
  const seconds = Math.round((Date.now() - start) / 1000)
  if (failed) console.log(output.trimEnd())
  console.log(`${script}: ${failed ? `${failed} failed, ` : ''}${passed} passed, ${seconds} s`)
}

/** A check counts as one test; a test run that ends badly has failed even when every test that it found has passed. */
function count(script: string, code: number): { passed: number; failed: number } {
  const report = join(reports, script)
  if (!existsSync(report)) return code === 0 ? { passed: 1, failed: 0 } : { passed: 0, failed: 1 }
  const { numPassedTests: passed, numFailedTests: failed } = JSON.parse(readFileSync(report, 'utf8'))
  return { passed, failed: code === 0 ? failed : Math.max(failed, 1) }
}

const test = (script: string): Promise<void> =>
  run(script, '--silent=passed-only', '--reporter=dot', '--reporter=json', `--outputFile.json=${join(reports, script)}`)

try {
  prepareBrowser({ isHeadless: true })
  await Promise.all([run('lint'), run('typecheck')])
  for (const script of ['unit', 'browser', 'e2e']) await test(script)
} catch (error) {
  console.error(error instanceof Error ? error.message : error)
  outcome.code = 1
  outcome.failed++
}
rmSync(reports, { recursive: true })
console.log(`${outcome.passed} passed, ${outcome.failed} failed`)
process.exit(outcome.code)
