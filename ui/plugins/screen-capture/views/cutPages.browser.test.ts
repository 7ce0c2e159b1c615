import { enableAutoUnmount, mount } from '@vue/test-utils'
import { afterEach, expect, it, vi } from 'vitest'
import { IpcChannel } from '@/enum'
import CutLinux from './CutLinux.vue'
import CutWin32 from './CutWin32.vue'

enableAutoUnmount(afterEach)

const send = vi.fn()
const invoke = vi.fn()
vi.stubGlobal('desktopBridge', { ipcBridge: { send, invoke } })
afterEach(() => send.mockClear())
vi.spyOn(console, 'error').mockReturnValue()

const screen = Object.assign(document.createElement('canvas'), { width: 400, height: 300 })
const draw = () => screen.getContext('2d')?.fillRect(0, 0, 400, 300)
draw()

const sheet = () => document.querySelector<HTMLCanvasElement>('#screenShotContainer')

/** The tool ignores the mouse until it has drawn the screenshot. */
const isDrawn = (): boolean => !!sheet()?.getContext('2d')?.getImageData(0, 0, 1, 1).data[3]

function drag(from: number, to: number): void {
  const steps = { mousedown: from, mousemove: to, mouseup: to }
  for (const [type, place] of Object.entries(steps)) {
    sheet()?.dispatchEvent(new MouseEvent(type, { clientX: place, clientY: place, bubbles: true }))
  }
}
const press = (key: string) =>
  document.body.dispatchEvent(new KeyboardEvent('keydown', { key, code: key, bubbles: true }))

it('without a still image, takes the first frame of a stream and stops the stream', async () => {
  const stream = screen.captureStream(0)
  const [track] = stream.getVideoTracks() as CanvasCaptureMediaStreamTrack[]
  vi.spyOn(navigator.mediaDevices, 'getUserMedia').mockResolvedValue(stream)
  invoke.mockResolvedValue({ id: 'screen:1', thumbnail: null })
  mount(CutWin32)
  await new Promise((resolve) => setTimeout(resolve, 700))
  expect([sheet(), send.mock.calls]).toEqual([null, []])

  draw()
  track?.requestFrame()
  await expect.poll(isDrawn).toBe(true)
  expect(track?.readyState).toBe('ended')

  press('Escape')
  expect(send).toHaveBeenCalledWith(IpcChannel.CLOSE_CAPTURE)
  expect(sheet()).toBeNull()
})

it('ignores Enter before a region is selected', async () => {
  invoke.mockResolvedValue({ id: 'screen:1', thumbnail: screen.toDataURL() })
  mount(CutLinux)
  await expect.poll(isDrawn).toBe(true)
  press('Enter')
  drag(50, 150)
  expect(send).not.toHaveBeenCalled()
  press('Enter')
  expect(send).toHaveBeenCalledWith(IpcChannel.CAPTURE_RESULT, expect.stringMatching(/^data:image\/png/))
})

it('makes the pixels below a mosaic unreadable', async () => {
  const stripes = Object.assign(document.createElement('canvas'), { width: 400, height: 300 })
  for (let x = 0; x < 400; x += 2) stripes.getContext('2d')?.fillRect(x, 0, 1, 300)
  invoke.mockResolvedValue({ id: 'screen:1', thumbnail: stripes.toDataURL() })
  mount(CutLinux)
  await expect.poll(isDrawn).toBe(true)
  drag(50, 150)
  document.querySelector<HTMLElement>('#toolPanel .mosaicPen')?.click()
  drag(99, 100)
  press('Enter')
  const image = Object.assign(new Image(), { src: send.mock.lastCall?.[1] })
  await image.decode()
  const context = stripes.getContext('2d')
  context?.clearRect(0, 0, 400, 300)
  context?.drawImage(image, 0, 0)
  const rows = Array.from({ length: image.height }, (_, y) => `${context?.getImageData(0, y, image.width, 1).data}`)
  expect(rows.filter((row) => row !== rows[0]).length).toBeGreaterThan(10)
})

it.each([
  ['no still image', CutLinux],
  ['neither a still image nor a stream', CutWin32],
])('reports a failure to the host if there is %s', async (_, page) => {
  vi.spyOn(navigator.mediaDevices, 'getUserMedia').mockRejectedValue(new Error('no stream'))
  invoke.mockResolvedValue({ id: 'screen:1', thumbnail: null })
  mount(page)
  await expect.poll(() => send.mock.calls).toEqual([[IpcChannel.CAPTURE_RESULT, '']])
})
