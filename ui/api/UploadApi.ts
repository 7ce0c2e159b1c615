import type { ChatType } from '@/enum'
import type { UploadFileInfo } from '@/types'
import { DEFAULT_TIMEOUT, FetchRequest, type FormTerms } from './FetchRequest'

export interface PreUpload {
  /** A random id by which the server matches the message of a file with its upload. */
  fileHash: string
  fileExt: string
  fileSize: number
  fileName: string
}

export interface UploadNotice {
  fileHash: string
  chatId: string
  chatType: ChatType
  fromId: string
  /** Milliseconds as decimal text. */
  timestamp: string
}

export class UploadApi {
  static url = '/tiq/upload'

  /** For upload components that send the request themselves. */
  static getUploadUrl(): string {
    return FetchRequest.getHost() + this.url
  }

  static preUpload(body: PreUpload) {
    return FetchRequest.post<UploadFileInfo | null>(`${this.url}/preUpload`, JSON.stringify(body), true)
  }

  static registerNotice(body: UploadNotice) {
    return FetchRequest.post(`${this.url}/registerNotice`, JSON.stringify(body), true)
  }

  /** Returns true if the file can be downloaded; reads only the response headers. */
  static async isStored(address: string): Promise<boolean> {
    const stop = new AbortController()
    // Callers poll: a server that doesn't respond must not block them.
    const timeout = setTimeout(() => stop.abort(), DEFAULT_TIMEOUT)
    try {
      const { ok } = await fetch(address, { cache: 'no-store', signal: stop.signal })
      return ok
    } catch {
      return false // the server can't be reached
    } finally {
      clearTimeout(timeout)
      stop.abort()
    }
  }

  /** Uploads an attachment or an avatar. It is urgent: the user can't send the mail or save the form before. */
  static uploadFile(file: File, fields: Record<string, string> = {}, terms?: FormTerms) {
    const urgent = { ...terms, isUrgent: true }
    return FetchRequest.postForm<{ url?: string; fileName?: string } | null>(this.url, { ...fields, file }, urgent)
  }
}
