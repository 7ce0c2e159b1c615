import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { existsSync, mkdtempSync, readFileSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join, relative } from 'node:path'
import { prepareBrowser } from './browser'

const reports = mkdtempSync(join(tmpdir(), 'reports-'))
const total = { passed: 0, failed: 0, code: 0 }
const retried: string[] = []

interface Report {
  numPassedTests: number
  numFailedTests: number
  testResults: { name: string; assertionResults: { status: string; fullName: string; failureMessages: string[] }[] }[]
}

/** Runs one of the project's scripts and prints its output only if it fails. */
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
  total.passed += passed
  total.failed += failed
  total.code ||= code
  const seconds = Math.round((Date.now() - start) / 1000)
  if (failed) console.log(output.trimEnd())
  console.log(`${script}: ${failed ? `${failed} failed, ` : ''}${passed} passed, ${seconds} s`)
}

/** A check counts as one test. A test run that exits with an error has failed, even if every test that it found passed. */
function count(script: string, code: number): { passed: number; failed: number } {
  const report = join(reports, script)
  if (!existsSync(report)) return code === 0 ? { passed: 1, failed: 0 } : { passed: 0, failed: 1 }
  const {
    numPassedTests: passed,
    numFailedTests: failed,
    testResults,
  }: Report = JSON.parse(readFileSync(report, 'utf8'))
  for (const { name, assertionResults } of testResults) {
    for (const { status, fullName, failureMessages } of assertionResults) {
      // A test that passed after all keeps the errors of its failed tries.
      if (status === 'passed' && failureMessages.length) retried.push(`${relative('.', name)}: ${fullName}`)
    }
  }
  return { passed, failed: code === 0 ? failed : Math.max(failed, 1) }
}

const test = (script: string): Promise<void> =>
  run(script, '--silent=passed-only', '--reporter=dot', '--reporter=json', `--outputFile.json=${join(reports, script)}`)

async function runOthers(): Promise<void> {
  await Promise.all([run('lint'), run('typecheck')])
  await test('unit')
  await test('browser')
}

try {
  prepareBrowser({ isHeadless: true })
  // The whole-client tests take longest and often wait, so the other checks run beside them.
  await Promise.all([test('e2e'), runOthers()])
} catch (error) {
  console.error(error instanceof Error ? error.message : error)
  total.code = 1
  total.failed++
}
rmSync(reports, { recursive: true })
console.log(`${total.passed} passed, ${total.failed} failed`)
if (retried.length) console.log(`Passed only when tried again:\n${retried.join('\n')}`)
process.exit(total.code)
