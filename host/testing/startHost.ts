import { vi } from 'vitest'

type Electron = typeof import('./electron')
interface Frame {
  url: string
  parent: object | null
}

/** Starts a new host with the mock of Electron, which `prepare` may change first. */
export async function startHost(prepare?: (electron: Electron) => void) {
  vi.resetModules()
  vi.doMock('../loadUpdateClient', () => import('./updateClient'))
  // Otherwise the host would catch the errors of the test itself.
  for (const emitter of [process, process.stdout, process.stderr]) vi.spyOn(emitter, 'on').mockReturnThis()
  for (const level of ['info', 'warn', 'error'] as const) vi.spyOn(console, level).mockReturnValue()
  Object.assign(process, { resourcesPath: '' })
  const electron = (await import('electron')) as unknown as Electron
  electron.reset()
  prepare?.(electron)
  await import('../main')
  await settle()

  const mainWindow = electron.BrowserWindow.all[0] as InstanceType<Electron['BrowserWindow']>
  const ownPage: Frame = { url: `${mainWindow?.loaded[0]}#/home`, parent: null }
  const event = (senderFrame: Frame | null, window = mainWindow) => ({ sender: window.webContents, senderFrame })

  return {
    electron,
    mainWindow,
    ownPage,
    /** Sends a request. Returns what the host did in response. */
    async send(channel: string, values: unknown[] = [], frame: Frame | null = ownPage): Promise<string[]> {
      electron.effects.length = 0
      electron.ipcMain.emit(channel, event(frame), ...values)
      await settle()
      return [...electron.effects]
    },
    query: async (channel: string, window = mainWindow, frame: Frame | null = ownPage): Promise<unknown> =>
      electron.ipcMain.answers.get(channel)?.(event(frame, window)),
  }
}

export const settle = (): Promise<void> => new Promise((resolve) => setImmediate(resolve))
