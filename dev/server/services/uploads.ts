/*
 * Stores uploaded files and serves them back, whole or in ranges. A client can announce a file by
 * its hash and get the address first; the later upload names the hash in a header and is stored
 * under the expected name. An upload without a hash gets a random name. The post is told when an
 * announced file has arrived.
 */
import { randomUUID } from 'node:crypto'
import { readFileSync } from 'node:fs'
import { extname } from 'node:path'
import type { UploadFileInfo } from '../../../ui/types'
import type { Practice } from '../practice'
import { type Call, on, openTo, Reply } from '../router'
import type { StoredFile } from '../state/files'
import { Refusal } from '../texts'

/**
 * Resolved from this module, so the working directory doesn't matter.
 */
const messageSound = new URL('../../../ui/public/static/Message.mp3', import.meta.url)

/** Returns the file, or the range that a media player requests. */
function fileReply({ request }: Call, { type, body }: StoredFile) {
  const bytes = body()
  const headers = { 'Content-Type': type, 'Accept-Ranges': 'bytes' }
  // Another form, such as a list of ranges, doesn't match and gets the whole file.
  const [, from, to] = /^bytes=(\d*)-(\d*)$/.exec(request.headers.range ?? '') ?? []
  if (!from && !to) return new Reply(200, { ...headers, 'Content-Length': bytes.length }, bytes)
  // A range without a start counts from the end: "bytes=-500" of 2000 bytes starts at 1500. One
  // longer than the file starts at 0.
  const start = from ? Number(from) : Math.max(0, bytes.length - Number(to))
  // The end is inclusive and stops at the last byte: "bytes=1900-5000" of 2000 ends at 1999.
  const end = from && to ? Math.min(Number(to), bytes.length - 1) : bytes.length - 1
  // "bytes=2000-" of 2000 bytes starts after its end, 1999, and is refused.
  if (start > end) return new Reply(416, { 'Content-Range': `bytes */${bytes.length}` })
  const piece = bytes.subarray(start, end + 1)
  const range = `bytes ${start}-${end}/${bytes.length}`
  return new Reply(206, { ...headers, 'Content-Length': piece.length, 'Content-Range': range }, piece)
}

export async function readFile({ raw, request }: Call) {
  const headers = { 'Content-Type': request.headers['content-type'] ?? '' }
  // Response parses the multipart body. It needs the original content type, which holds the
  // boundary. A failed parse ends as PARAM_INVALID.
  const form = await new Response(new Uint8Array(raw), { headers }).formData().catch(() => undefined)
  const file = form?.get('file')
  if (!form || !(file instanceof File)) throw new Refusal('PARAM_INVALID')
  return { fileName: file.name, body: Buffer.from(await file.arrayBuffer()), form }
}

export const uploads = ({ files, post }: Practice) => [
  on('POST /tiq/upload/preUpload', ({ body }): UploadFileInfo => {
    const { fileHash, fileExt, fileSize, fileName } = body as UploadFileInfo
    const url = files.expect(fileHash, fileExt)
    return { url, fileName, fileExt, fileSize, fileHash, uploaded: false }
  }),
  // Ignored: the message itself names its file.
  on('POST /tiq/upload/registerNotice', () => undefined),

  on('POST /tiq/upload', async (call) => {
    const { fileName, body } = await readFile(call)
    const hash = call.request.headers['file-hash']
    // A random name keeps just the extension, in lower case: "A.PNG" ends in ".png". A hash that
    // nobody announced has no name and is refused.
    const name = hash ? files.expected.get(String(hash)) : randomUUID() + extname(fileName).toLowerCase()
    if (!name) throw new Refusal('NOT_FOUND')
    const url = files.store(name, body)
    // The post hears of the file after it is stored, so its address already works by then.
    if (hash) post.bodyArrived(url)
    return { url, fileName }
  }),

  openTo('GET /static/Message.mp3', (call) =>
    fileReply(call, { type: 'audio/mpeg', body: () => readFileSync(messageSound) }),
  ),

  openTo('GET /files/:name', (call) => {
    const stored = files.find(call.params.name)
    return stored ? fileReply(call, stored) : new Reply(404)
  }),
]
