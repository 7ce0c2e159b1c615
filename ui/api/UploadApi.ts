import type { ChatType } from '@/enum'
import type { UploadFileInfo } from '@/types'
import { DEFAULT_TIMEOUT, FetchRequest, type FormTerms } from './FetchRequest'

export interface PreUpload {
  /** Made up by the client; ties the announcement, the notice and the body of one file together. */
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

  /** For upload controls that post the file themselves. */
  static getUploadUrl(): string {
    return FetchRequest.getHost() + this.url
  }

  static preUpload(body: PreUpload) {
    return FetchRequest.post<UploadFileInfo | null>(`${this.url}/preUpload`, JSON.stringify(body), true)
  }

  static registerNotice(body: UploadNotice) {
    return FetchRequest.post(`${this.url}/registerNotice`, JSON.stringify(body), true)
  }

  /** Whether a file can be had yet; its content stays where it is. */
  static async isStored(address: string): Promise<boolean> {
    const stop = new AbortController()
    // A server that says nothing would hold up whoever asks again and again.
    const patience = setTimeout(() => stop.abort(), DEFAULT_TIMEOUT)
    try {
      const { ok } = await fetch(address, { cache: 'no-store', signal: stop.signal })
      return ok
    } catch {
      return false // nobody can be asked now
    } finally {
      clearTimeout(patience)
      stop.abort()
    }
  }

  /** A file that belongs to no chat. */
  static uploadFile(file: File, fields: Record<string, string> = {}, terms?: FormTerms) {
    return FetchRequest.postForm<{ url?: string; fileName?: string } | null>(this.url, { ...fields, file }, terms)
  }
}
