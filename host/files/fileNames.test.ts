import { join, parse, resolve } from 'node:path'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { isFormOf, resolveDownloadFileName, resolveSafeChildPath, sanitizeFileName, timedPath } from './fileNames'

beforeEach(() => vi.useFakeTimers({ now: 1000 }))
afterEach(() => vi.useRealTimers())

const base = resolve('/files')

it.each([
  ['A/B/report.pdf', 'A/B/report.pdf'],
  ['\u200Freport\u202Efdp.exe', 'reportfdp.exe'],
  ['a/../b.txt', 'a/b.txt'],
  ['/etc/passwd', 'etc/passwd'],
  ['dir\\sub\\x.txt', 'dir/sub/x.txt'],
  ['report:final?.pdf', 'reportfinal.pdf'],
  ['  .env  ', 'env'],
  ['. a .', ' a '],
  ['A/nul.tar/con .txt/CONSOLE.log', 'A/CONSOLE.log'],
  ['CON.txt', 'download-1000'],
  ['../..', 'download-1000'],
  ['. .', 'download-1000'],
  [undefined, 'download-1000'],
])('turns %j into %j', (given, name) => {
  expect(sanitizeFileName(given)).toBe(name)
  expect(resolveSafeChildPath(base, name)).toBe(join(base, name.trim()))
})

it('leaves no blank at the end of a name, where Windows would not find it again', () => {
  expect(resolveSafeChildPath(base, 'A ./report .')).toBe(join(base, 'A/report'))
})

it.each([
  ['/etc/passwd', '拒绝绝对路径输入'],
  ['a/../../b', '非法的 ".." 段'],
  ['..\\b', '非法的 ".." 段'],
  ['con/???', '路径清理后为空'],
])('rejects the path %j', (path, reason) => {
  expect(() => resolveSafeChildPath(base, path)).toThrow(reason)
})

it.each([
  ['http://a/%E6%8A%A5%E5%91%8A.pdf?v=1#top', '报告.pdf'],
  ['http://a/100%.pdf', '100%.pdf'],
  ['http://a/', 'download-1000'],
])('takes the name of %s from its URL', (address, name) => {
  vi.spyOn(console, 'warn').mockReturnValue()
  expect(resolveDownloadFileName(address, ' ')).toBe(name)
})

it.each([
  ['报', '.pdf'],
  ['😀', '.tar.gz'],
  ['A sentence. ', ''],
])('shortens a name of many "%s" before its extension "%s"', (piece, ending) => {
  const path = resolveSafeChildPath(base, piece.repeat(100) + ending)
  const timed = timedPath(path, 1000)
  for (const { base: cut } of [path, timed].map((path) => parse(path))) {
    expect(Buffer.byteLength(cut)).toBeLessThanOrEqual(255)
    expect(Buffer.byteLength(cut)).toBeGreaterThan(240)
    expect(cut).not.toMatch(/\p{Surrogate}/u) // no half of a character
    expect(cut).toMatch(/[^\s.]$/)
    expect(cut.endsWith(parse(ending).ext)).toBe(true)
  }
  expect(isFormOf(timed, path)).toBe(true)
  expect(isFormOf(timed, resolveSafeChildPath(base, `x${ending}`))).toBe(false)
})
