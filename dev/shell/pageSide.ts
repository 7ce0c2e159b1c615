import type { Boxed, FromPage, ToPage } from './messages'

// biome-ignore lint/suspicious/noExplicitAny: whatever the guarded script and the page hand each other
type Any = any
type Listener = (event: object, ...values: unknown[]) => void

export interface PageSettings {
  /** A window on a real screen can be closed by its own button, which the host may refuse. */
  hasCloseButton: boolean
  process: { platform: string; contextIsolated: true; sandboxed: true }
}
export type GuardedScript = (require: (name: string) => Any, module: object, exports: object, process: Any) => void

/** Runs ahead of the scripts of every page. It is sent as source text, so nothing outside its body exists. */
export function pageSide(settings: PageSettings, guardedScript: GuardedScript): void {
  const world = globalThis as Any
  const post: (message: string) => void = world.toShell
  delete world.toShell
  if (window !== top) return

  const tell = (message: FromPage): void => post(JSON.stringify(message))
  const box = (value: unknown): Boxed => (value === undefined ? [] : [structuredClone(value)])

  // What crosses between the worlds is a copy, and a function gets a new identity every time.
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
    // biome-ignore lint/security/noGlobalEval: only its source text may reach the page, none of what it closes over
    executeInMainWorld: ({ func, args }: { func: Any; args: Any[] }) => cross(eval(`(${func})`)(...args.map(cross))),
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

  // Only Electron captures a window or screen by its id. The browser's own capture stands in for whichever is wanted.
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

  // The host decides where a page may go; what it allows, it then loads itself.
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
  guardedScript(require, module, module.exports, settings.process)
}
