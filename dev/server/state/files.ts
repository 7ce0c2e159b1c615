/*
 * Maps file names to content in memory and builds the addresses that lead to them. An announced
 * file gets its address from its hash before any content exists, in the same form as a stored
 * file.
 */
import { extname } from 'node:path'

export interface StoredFile {
  type: string
  /** Creates the content on the first request. */
  body: () => Buffer
}

const types: Record<string, string> = {
  png: 'image/png',
  jpg: 'image/jpeg',
  jpeg: 'image/jpeg',
  gif: 'image/gif',
  bmp: 'image/bmp',
  webp: 'image/webp',
  mp4: 'video/mp4',
  webm: 'video/webm',
  wav: 'audio/wav',
  pdf: 'application/pdf',
  txt: 'text/plain; charset=utf-8',
}

export class Files {
  private stored = new Map<string, StoredFile>()

  /** Names of announced files by hash. Their content may not have arrived yet. */
  readonly expected = new Map<string, string>()

  constructor(private base: string) {}

  address = (name: string) => `${this.base}/files/${name}`

  store(name: string, body: Buffer | (() => Buffer)) {
    // "photo.JPG" becomes "jpg" and thus image/jpeg. A missing or unknown extension falls back to
    // plain bytes.
    const type = types[extname(name).slice(1).toLowerCase()] ?? 'application/octet-stream'
    this.stored.set(name, { type, body: typeof body === 'function' ? once(body) : () => body })
    return this.address(name)
  }

  expect(hash: string, ending: string) {
    const name = ending ? `${hash}.${ending}` : hash
    this.expected.set(hash, name)
    return this.address(name)
  }

  find = (name: string) => this.stored.get(name)
}

/**
 * Postpones the work until the first call and then returns the same buffer each time.
 */
function once(make: () => Buffer) {
  let made: Buffer | undefined
  return () => {
    made ??= make()
    return made
  }
}
