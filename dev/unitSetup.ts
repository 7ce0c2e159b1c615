import { ReadableStream } from 'node:stream/web'
import { vi } from 'vitest'

// jsdom has none, and its test context takes only some of Node's globals.
Object.assign(globalThis, { ReadableStream })

// On a busy machine a state may take longer than the second that Vitest waits for it by default.
const { waitFor, waitUntil } = vi
vi.waitFor = (callback, options = 20_000) => waitFor(callback, options)
vi.waitUntil = (callback, options = 20_000) => waitUntil(callback, options)
