import { IpcChannel } from '../../../../bridge/channels'
import type { EventListener } from '../../../../bridge/desktopBridge'

/** Follows the downloads of the desktop host until each file is stored or has failed, or `signal` aborts. */
export function followDownloads(signal: AbortSignal) {
  /** Names of the pending files by address. */
  const pending = new Map<string, string>()
  const failed: string[] = []
  const bridge = globalThis.desktopBridge?.ipcBridge
  let finish: (() => void) | undefined

  const onProgress: EventListener<typeof IpcChannel.DOWNLOAD_PROGRESS> = (
    _event,
    fileUrl,
    _name,
    _size,
    _of,
    status,
  ) => {
    const name = pending.get(fileUrl)
    if (name === undefined || (status !== 'complete' && status !== 'error')) return
    pending.delete(fileUrl)
    if (status === 'error') failed.push(name)
    if (!pending.size) finish?.()
  }
  bridge?.on(IpcChannel.DOWNLOAD_PROGRESS, onProgress)
  const stop = (): void => {
    bridge?.removeListener(IpcChannel.DOWNLOAD_PROGRESS, onProgress)
    finish?.()
  }
  signal.addEventListener('abort', stop)

  return {
    /** Call it before the download is requested. */
    add: (fileUrl: string, name: string): unknown => pending.set(fileUrl, name),
    /** Resolves to the names of the files that failed. */
    async end(): Promise<readonly string[]> {
      await new Promise<void>((resolve) => {
        finish = resolve
        if (!pending.size) resolve()
      })
      return failed
    },
    stop,
  }
}
