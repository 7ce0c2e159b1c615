import { beforeEach, expect, test, vi } from 'vitest'
import { WebWindowControl } from './WebWindowControl'

for (const level of ['info', 'warn', 'error'] as const) vi.spyOn(console, level).mockReturnValue()
const opened = vi.spyOn(window, 'open').mockReturnValue(null)
const saved = vi.fn()
HTMLAnchorElement.prototype.click = function (this: HTMLAnchorElement) {
  saved(this.download, this.href)
}
const server = location.origin

beforeEach(() => {
  vi.clearAllMocks()
})

test.each([
  ['report.pdf', `${server}/files/1.pdf`, 'shown'],
  ['table.xlsx', `${server}/files/1.xlsx`, 'saved'],
  // Their scripts could act as the user.
  ['page.html', `${server}/files/1.html`, 'saved'],
  ['drawing.svg', `${server}/files/1.svg`, 'saved'],
  ['report.pdf', `${server}/files/1.html?.pdf`, 'saved'],
  ['report.pdf', 'javascript:alert(1)//.pdf', 'neither'],
  ['report.pdf', 'file:///etc/hosts.pdf', 'neither'],
])('%s from %s is %s', async (name, address, outcome) => {
  new WebWindowControl().openFile(address, name)
  await new Promise((resolve) => setTimeout(resolve))
  expect(opened.mock.calls).toEqual(outcome === 'shown' ? [[address, '_blank', 'noopener']] : [])
  expect(saved.mock.calls).toEqual(outcome === 'saved' ? [[name, address]] : [])
})

test('downloads three files at a time, and continues after one failed', async () => {
  const answers: ((answer: Response) => void)[] = []
  vi.stubGlobal('fetch', () => new Promise((resolve) => answers.push(resolve)))
  URL.createObjectURL = () => 'blob:1'
  const ended = vi.fn()
  const told = vi.fn()
  const control = new WebWindowControl()
  control.setDownloadHandler((_url, name) => ended(name))
  control.setMessageHandler(told)
  for (const name of ['a', 'b', 'c', 'd', 'e']) control.saveFileToLocal(`https://files.example.org/${name}`, name)
  await vi.waitFor(() => expect(answers).toHaveLength(3))
  answers[0]?.(new Response(null, { status: 404 }))
  await vi.waitFor(() => expect(answers).toHaveLength(4))
  for (const place of [1, 2, 3]) answers[place]?.(new Response('x'))
  await vi.waitFor(() => expect(answers).toHaveLength(5))
  answers[4]?.(new Response('x'))
  await vi.waitFor(() => expect(ended.mock.calls.flat().sort()).toEqual(['a', 'b', 'c', 'd', 'e']))
  expect(saved.mock.calls.map(([name]) => name).sort()).toEqual(['b', 'c', 'd', 'e'])
  expect(told).toHaveBeenCalledExactlyOnceWith('error', expect.any(String))
})

test('saves fewer than ten files per second, the limit of browsers', async () => {
  vi.useFakeTimers()
  const control = new WebWindowControl()
  for (let file = 0; file < 20; file++) control.saveFileToLocal(`${server}/files/${file}`, 'x')
  await vi.advanceTimersByTimeAsync(1000)
  expect(saved.mock.calls.length).toBeLessThan(10)
  await vi.advanceTimersByTimeAsync(2000)
  expect(saved).toHaveBeenCalledTimes(20)
  vi.useRealTimers()
})

test('prevents the browser from opening a dropped file, but not from dropping text', () => {
  new WebWindowControl().init()
  const drop = (kind: string) => {
    const event = Object.assign(new Event('drop', { bubbles: true, cancelable: true }), {
      dataTransfer: { types: [kind] },
    })
    document.body.dispatchEvent(event)
    return event.defaultPrevented
  }
  expect([drop('Files'), drop('text/plain')]).toEqual([true, false])
})

test('reports a blur when the user leaves the tab, not when a frame takes the focus', () => {
  const control = new WebWindowControl()
  const [left, slept] = [vi.fn(), vi.fn()]
  control.onBlur(left)
  control.onSleep(slept)
  const hasFocus = vi.spyOn(document, 'hasFocus').mockReturnValue(true)
  window.dispatchEvent(new Event('blur'))
  expect(left).not.toHaveBeenCalled()
  hasFocus.mockReturnValue(false)
  window.dispatchEvent(new Event('blur'))
  document.dispatchEvent(new Event('freeze'))
  expect([left, slept].map((heard) => heard.mock.calls.length)).toEqual([1, 1])
  control.cleanup()
  window.dispatchEvent(new Event('blur'))
  expect(left).toHaveBeenCalledOnce()
})
