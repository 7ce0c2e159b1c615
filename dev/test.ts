import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { existsSync, mkdtempSync, readFileSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join, relative } from 'node:path'
import { prepareBrowser } from './browser'

interface Result {
  passed: number
  failed: number
}

interface Report {
  testResults: {
    name: string
    status: string
    assertionResults: { status: string; fullName: string; failureMessages: string[] }[]
  }[]
}

const reports = mkdtempSync(join(tmpdir(), 'reports-'))
/** By test file, or by script if it reports none. The result of a repeated file replaces its first one. */
const results = new Map<string, Result>()
const retried: string[] = []

function sum(all: Iterable<Result>): Result {
  const total = { passed: 0, failed: 0 }
  for (const { passed, failed } of all) {
    total.passed += passed
    total.failed += failed
  }
  return total
}

/** Runs one of the project's scripts and prints its output only if it fails. Returns the failed test files. */
async function run(script: string, ...options: string[]): Promise<string[]> {
  const start = Date.now()
  const child = spawn('npm', ['run', '--silent', script, '--', ...options], { stdio: ['ignore', 'pipe', 'pipe'] })
  let output = ''
  for (const stream of [child.stdout, child.stderr]) {
    stream.on('data', (text: Buffer) => {
      output += text
    })
  }
  const [code] = await once(child, 'close')
  const found = readReport(script)
  const failures = [...found.keys()].filter((file) => found.get(file)?.failed)
  // A check counts as one test. A test run that exits with an error has failed, even if every test that it found passed.
  if (!found.size || (code !== 0 && !failures.length))
    found.set(script, code === 0 ? { passed: 1, failed: 0 } : { passed: 0, failed: 1 })
  for (const [name, result] of found) results.set(name, result)
  const { passed, failed } = sum(found.values())
  const seconds = Math.round((Date.now() - start) / 1000)
  if (failed) console.log(output.trimEnd())
  console.log(`${script}: ${failed ? `${failed} failed, ` : ''}${passed} passed, ${seconds} s`)
  return failures
}

/** The results by test file. */
function readReport(script: string): Map<string, Result> {
  const found = new Map<string, Result>()
  const report = join(reports, script)
  if (!existsSync(report)) return found
  const { testResults }: Report = JSON.parse(readFileSync(report, 'utf8'))
  for (const { name, status, assertionResults } of testResults) {
    const file = relative('.', name)
    const count = (wanted: string) => assertionResults.filter((test) => test.status === wanted).length
    // A file can fail although its tests passed, for example because of an error in a page.
    const failed = status === 'failed' ? Math.max(count('failed'), 1) : 0
    found.set(file, { passed: count('passed'), failed })
    if (!failed && results.get(file)?.failed) retried.push(file)
    for (const { status, fullName, failureMessages } of assertionResults) {
      // A test that passed after all keeps the errors of its failed tries.
      if (status === 'passed' && failureMessages.length) retried.push(`${file}: ${fullName}`)
    }
  }
  return found
}

const test = (script: string, ...files: string[]): Promise<string[]> =>
  run(
    script,
    ...files,
    '--silent=passed-only',
    '--reporter=dot',
    '--reporter=json',
    `--outputFile.json=${join(reports, script)}`,
  )

/**
 * On a busy machine a whole-client test may fail by chance. Repeating it alone would be no use, as its server keeps what it
 * has changed: the whole file runs again, up to twice in CI.
 */
async function testClients(): Promise<void> {
  let failures = await test('e2e')
  for (let tries = process.env.CI ? 2 : 0; tries && failures.length; tries--) failures = await test('e2e', ...failures)
}

async function runOthers(): Promise<void> {
  await Promise.all([run('lint'), run('typecheck')])
  await test('unit')
  await test('browser')
}

let hasCrashed = false
try {
  prepareBrowser({ isHeadless: true })
  // The whole-client tests take longest and often wait, so the other checks run beside them.
  await Promise.all([testClients(), runOthers()])
} catch (error) {
  console.error(error instanceof Error ? error.message : error)
  hasCrashed = true
}
rmSync(reports, { recursive: true })
const { passed, failed } = sum(results.values())
console.log(`${passed} passed, ${failed + Number(hasCrashed)} failed`)
if (retried.length) console.log(`Passed only when tried again:\n${retried.join('\n')}`)
process.exit(failed || hasCrashed ? 1 : 0)
