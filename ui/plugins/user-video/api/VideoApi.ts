import { FetchRequest } from '@/api/FetchRequest'
import { path } from '@/utils/path'

export class VideoApi {
  static url = '/tiq/plugin/video'

  /** The address of the media server. */
  static getUrl(signal?: AbortSignal) {
    return FetchRequest.get<string>(`${this.url}/url`, true, undefined, signal)
  }

  static token(roomId: string, signal?: AbortSignal) {
    return FetchRequest.get<string>(this.url + path`/${roomId}/token`, true, undefined, signal)
  }
}
