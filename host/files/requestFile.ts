import type { Readable } from 'node:stream'
import { type ClientRequest, type IncomingMessage, net } from 'electron'
import { APP_CONFIG } from '../config'

export interface RequestOptions {
  /** Each partition has its own connections: downloads don't slow down the pages, nor folders single files. */
  partition: 'downloads' | 'folders'
  signal: AbortSignal
  /** The name that the file will get. */
  fileName: string
}

interface FileAnswer {
  /** The length in bytes, or 0 if the server doesn't give it. */
  total: number
  /** Must be read to the end, or the connection stays open. */
  body: AsyncIterable<Buffer>
}

const WEB_PAGE = /\.[sx]?html?$/i

/** Requests a file with Electron's network client, which uses the system's certificates and proxy. */
export async function requestFile(
  fileUrl: string,
  { partition, signal, fileName }: RequestOptions,
): Promise<FileAnswer> {
  const request = net.request({
    url: fileUrl,
    partition,
    redirect: 'manual',
    cache: 'no-store',
    // With a compressed response, Content-Length would not be the length of the file.
    headers: { 'Accept-Encoding': 'identity' },
  })
  const answer = new Promise<IncomingMessage>((resolve, reject) => {
    request.on('response', resolve)
    request.on('redirect', (status) => reject(refusal(status)))
    request.on('error', reject)
  })
  request.end()
  try {
    const response = await settled(answer, signal)
    if (response.statusCode !== 200) throw refusal(response.statusCode)
    // Public networks answer every request with their sign-in page until the user has signed in there.
    const isPage = /^text\/html\b/i.test(String(response.headers['content-type']))
    if (isPage && ![fileName, new URL(fileUrl).pathname].some((name) => WEB_PAGE.test(name))) {
      throw new Error('收到的是网页而不是文件，请检查网络是否需要登录')
    }
    const total = Number(response.headers['content-length']) || 0
    return { total, body: receive(request, response, total, signal) }
  } catch (error) {
    request.abort()
    throw error
  }
}

async function* receive(
  request: ClientRequest,
  response: IncomingMessage,
  total: number,
  signal: AbortSignal,
): AsyncGenerator<Buffer> {
  const body = (response as unknown as Readable)[Symbol.asyncIterator]()
  let received = 0
  try {
    for (;;) {
      const { done, value } = await settled(body.next(), signal)
      if (done) break
      received += value.length
      yield value
    }
  } finally {
    request.abort()
  }
  if (total && received !== total) throw new Error(`文件不完整：${received} / ${total}`)
}

const refusal = (status: number): Error => new Error(`无法下载文件，HTTP状态码：${status}`)

/** Rejects when the signal aborts or the server doesn't respond in time. */
async function settled<Result>(step: Promise<Result>, signal: AbortSignal): Promise<Result> {
  let stop = (): void => {}
  const interruption = new Promise<never>((_resolve, reject) => {
    const timer = setTimeout(() => reject(new Error('下载请求超时')), APP_CONFIG.DOWNLOAD.TIMEOUT_MS)
    const abort = (): void => reject(signal.reason)
    signal.addEventListener('abort', abort)
    stop = () => {
      clearTimeout(timer)
      signal.removeEventListener('abort', abort)
    }
  })
  try {
    return await Promise.race([step, interruption])
  } finally {
    stop()
  }
}
