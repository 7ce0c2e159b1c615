import { afterEach, expect, it, vi } from 'vitest'
import { IpcChannel } from '../bridge/channels'
import { getOptimalScreenSize } from './capture/screenPicture'
import { settle, startHost } from './testing/startHost'

vi.mock('electron', () => import('./testing/electron'))

const { platform } = process
const runOn = (name: string) => Object.defineProperty(process, 'platform', { value: name })

afterEach(() => {
  runOn(platform)
  vi.useRealTimers()
  vi.unstubAllEnvs()
})

const picture = (address: string) => ({ isEmpty: () => false, toDataURL: () => address })

async function prepareCapture(...host: Parameters<typeof startHost>) {
  const started = await startHost(...host)
  const { electron, mainWindow, send, query } = started
  const begin = async () => {
    await send(IpcChannel.START_CAPTURE, [false])
    return electron.BrowserWindow.all.at(-1) as typeof mainWindow
  }
  return { ...started, begin, ask: (sheet: typeof mainWindow) => query(IpcChannel.CAPTURE_IMAGE, sheet) }
}

it.each([
  [3840, 2160, 1, 3840, 2160],
  [1367, 845, 1, 1367, 845],
  [1280, 800, 2, 2560, 1600],
  // Rounded down, and to the nearest.
  [1706, 960, 1.5, 2560, 1440],
  [1707, 960, 1.5, 2560, 1440],
  [1092, 614, 1.25, 1366, 768],
  [1093, 615, 1.25, 1366, 768],
  [2194, 1234, 1.75, 3840, 2160],
  [1462, 822, 1.75, 2560, 1440],
])('a display of %i x %i at a scale of %f has %i x %i pixels', (width, height, scaleFactor, ...pixels) => {
  const size = getOptimalScreenSize({ size: { width, height }, scaleFactor } as Electron.Display)
  expect([size.width, size.height]).toEqual(pixels)
})

it.each([
  ['its id', ['2', '1'], 'picture 0'],
  ['its place in the list', ['', ''], 'picture 1'],
  ['its place, where the ids are of another kind', ['77', '78'], 'picture 1'],
])(
  'captures the display under the pointer, found by %s, and shows the window once the screenshot is ready',
  async (_, ids, thumbnail) => {
    const { electron, begin, ask } = await prepareCapture(({ desktopCapturer }) => {
      desktopCapturer.getSources = async () =>
        ids.map((display_id, place) => ({ display_id, thumbnail: picture(`picture ${place}`) }))
    })
    const sheet = await begin()
    expect(sheet.options).toMatchObject({ x: 1920 })
    expect(sheet.isShown).toBe(false)
    expect(await ask(sheet)).toMatchObject({ thumbnail })
    await settle()
    expect(sheet.isShown).toBe(true)
    expect(electron.effects).toContain('window full screen')
  },
)

it('closes the capture window within 300 ms if it never reports that it has left full screen', async () => {
  const { electron, begin, ask, send, mainWindow } = await prepareCapture(({ desktopCapturer }) => {
    desktopCapturer.getSources = async () => [{ thumbnail: picture('') }]
  })
  await ask(await begin())
  await settle()
  vi.useFakeTimers({ toFake: ['setTimeout'] })
  const next = await begin()
  expect(electron.BrowserWindow.all.map(({ isShown }) => isShown)).toEqual([true, false, false])
  vi.advanceTimersByTime(300)
  expect(electron.BrowserWindow.all).toEqual([mainWindow, next])

  await send(IpcChannel.CLOSE_CAPTURE)
  expect(electron.BrowserWindow.all).toEqual([mainWindow])
})

it('cancels the capture if its page never requests the screenshot', async () => {
  const { begin, mainWindow } = await prepareCapture()
  vi.useFakeTimers({ toFake: ['setTimeout'] })
  const sheet = await begin()
  vi.advanceTimersByTime(30_000)
  expect(sheet.isDestroyed()).toBe(true)
  expect(mainWindow.webContents.sent).toEqual([[IpcChannel.CAPTURED_IMAGE, '']])
})

/** Starts a capture that can't take a screenshot, and waits until it has ended. */
async function failToCapture({ electron, begin }: Awaited<ReturnType<typeof prepareCapture>>): Promise<void> {
  electron.desktopCapturer.getSources = async () => {
    throw new Error('Failed to get sources.')
  }
  await begin()
  await vi.waitFor(() => expect(electron.BrowserWindow.all).toHaveLength(1))
}

it('reports a missing permission on macOS each time, but opens the settings only once', async () => {
  runOn('darwin')
  const host = await prepareCapture(({ systemPreferences }) => {
    systemPreferences.getMediaAccessStatus = () => 'denied'
  })
  const opened: string[] = []
  for (let start = 1; start <= 2; start++) {
    await failToCapture(host)
    opened.push(...host.electron.effects.filter((effect) => effect.startsWith('open x-apple')))
  }
  expect(opened).toHaveLength(1)
  expect(host.mainWindow.webContents.sent).toEqual([[IpcChannel.SCREEN_PERMISSION], [IpcChannel.SCREEN_PERMISSION]])
})

it('shows no error if the user cancels the capture in the dialog of Wayland', async () => {
  vi.stubEnv('XDG_SESSION_TYPE', 'wayland')
  const host = await prepareCapture()
  await failToCapture(host)
  expect(host.mainWindow.webContents.sent).toEqual([])
})
