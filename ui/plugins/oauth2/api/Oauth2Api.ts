import { FetchRequest } from '@/api/FetchRequest'
import type { Oauth2 } from '../types'

/** The web applications that the user may open. */
export class Oauth2Api {
  static list() {
    return FetchRequest.get<Oauth2[]>('/tiq/plugin/oauth2/app', true)
  }
}
