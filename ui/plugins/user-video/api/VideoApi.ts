import { FetchRequest } from '@/api/FetchRequest'
import { path } from '@/utils/path'

export class VideoApi {
  static url = '/tiq/plugin/video'

  /** Where the media rooms are. */
  static getUrl(signal?: AbortSignal) {
    return FetchRequest.get<string>(`${this.url}/url`, true, undefined, signal)
  }

  static token(roomId: string, signal?: AbortSignal) {
    return FetchRequest.get<string>(this.url + path`/${roomId}/token`, true, undefined, signal)
  }
}
