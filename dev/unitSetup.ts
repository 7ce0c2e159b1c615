import { ReadableStream } from 'node:stream/web'

// jsdom has none, and its test context takes only some of Node's globals.
Object.assign(globalThis, { ReadableStream })
