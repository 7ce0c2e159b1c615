import type { Boxed, FromPage, ToPage } from './messages'

// biome-ignore lint/suspicious/noExplicitAny: values that the preload script and the page exchange
type Any = any
type Listener = (event: object, ...values: unknown[]) => void

export interface PageSettings {
  /** True for windows on a screen: the user can click their close button, which the host may prevent. */
  hasCloseButton: boolean
  process: { platform: string; contextIsolated: true; sandboxed: true }
}
export type PreloadScript = (require: (name: string) => Any, module: object, exports: object, process: Any) => void

/** Runs before the scripts of every page. It is sent as source text: it must not use anything from outside its body. */
export function pageSide(settings: PageSettings, preloadScript: PreloadScript): void {
  const world = globalThis as Any
  const post: (message: string) => void = world.toShell
  delete world.toShell
  if (window !== top) return

  const tell = (message: FromPage): void => post(JSON.stringify(message))
  const box = (value: unknown): Boxed => (value === undefined ? [] : [structuredClone(value)])

  // Like Electron, copies values that pass between the worlds, and wraps functions each time.
  const cross = (value: Any): Any => {
    if (typeof value === 'function') return (...values: Any[]) => cross(value(...values.map(cross)))
    if (value instanceof Promise) return value.then(cross, (error) => Promise.reject(new Error(error.message)))
    if (Array.isArray(value)) return value.map(cross)
    if (typeof value !== 'object' || value === null) return value
    if (Object.getPrototypeOf(value) !== Object.prototype) return structuredClone(value)
    return Object.freeze(Object.fromEntries(Object.entries(value).map(([key, part]) => [key, cross(part)])))
  }

  const listeners = new Map<string, Listener[]>()
  const calls = new Map<number, { resolve: (value: unknown) => void; reject: (error: Error) => void }>()
  let lastCall = 0

  const ipcRenderer = {
    on(name: string, listener: Listener) {
      listeners.set(name, [...(listeners.get(name) ?? []), listener])
    },
    send: (name: string, ...values: unknown[]) => tell({ is: 'send', name, values: values.map(box) }),
    invoke(name: string, ...values: unknown[]) {
      const call = ++lastCall
      tell({ is: 'invoke', call, name, values: values.map(box) })
      return new Promise((resolve, reject) => calls.set(call, { resolve, reject }))
    },
  }

  const contextBridge = {
    exposeInMainWorld: (name: string, api: object) => Object.defineProperty(world, name, { value: cross(api) }),
    executeInMainWorld: ({ func, args }: { func: Any; args: Any[] }) =>
      // biome-ignore lint/security/noGlobalEval: as in Electron, only its source text reaches the page
      cross(globalThis.eval(`(${func})`)(...args.map(cross))),
  }

  Object.defineProperty(world, 'fromShell', {
    value(message: ToPage) {
      if (message.is === 'event') {
        for (const listener of listeners.get(message.name) ?? [])
          listener({}, ...message.values.map(([value]) => value))
        return
      }
      const call = calls.get(message.call)
      calls.delete(message.call)
      if (message.is === 'reply') call?.resolve(message.value[0])
      else call?.reject(new Error(message.message))
    },
  })

  // Chromium can't capture a window or screen by its id as Electron does. Use its own screen sharing instead.
  const mediaDevices: Any = navigator.mediaDevices
  const openDevice = mediaDevices?.getUserMedia.bind(mediaDevices)
  if (mediaDevices)
    mediaDevices.getUserMedia = (wanted: Any) =>
      wanted?.video?.mandatory?.chromeMediaSource === 'desktop'
        ? mediaDevices.getDisplayMedia({ video: true, audio: wanted.audio !== false })
        : openDevice(wanted)

  window.open = (url = 'about:blank') => {
    tell({ is: 'open', url: new URL(url, location.href).href })
    return null
  }
  window.close = () => tell({ is: 'close' })
  addEventListener('click', (event) => {
    const link = event.target instanceof Element && event.target.closest<HTMLAnchorElement>('a[href][target=_blank]')
    if (!link || event.defaultPrevented) return
    event.preventDefault()
    tell({ is: 'open', url: link.href })
  })

  // The host decides about each navigation, and loads the page itself if it is allowed.
  let isLeaving = false
  navigation.addEventListener('navigate', (event) => {
    const { destination, navigationType, formData, downloadRequest } = event
    if (destination.sameDocument || downloadRequest !== null) return
    isLeaving = navigationType === 'reload' || formData !== null || !event.cancelable
    if (isLeaving) return
    event.preventDefault()
    tell({ is: 'leave', url: destination.url })
  })

  if (settings.hasCloseButton) {
    addEventListener('beforeunload', (event) => {
      if (!isLeaving) event.preventDefault()
    })
    for (const is of ['focus', 'blur'] as const) {
      addEventListener(is, (event) => {
        if (event.target === window) tell({ is })
      })
    }
  }

  const module = { exports: {} }
  const require = (name: string): object => {
    if (name === 'electron') return { ipcRenderer, contextBridge }
    throw new Error(`module not found: ${name}`)
  }
  preloadScript(require, module, module.exports, settings.process)
}
