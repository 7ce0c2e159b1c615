import type { OauthClient } from '../../../ui/plugins/oauth2/types'
import { landscape } from '../media/landscape'
import type { Files } from '../state/files'

export interface Application extends OauthClient {
  /** The code of the server when a user opens it: 200 grants access, 411 requires consent. */
  answer: number
}

const entries = [
  { clientName: '考勤 Attendance', scope: 'userinfo', answer: 200 },
  { clientName: '知识库 Wiki <docs>', scope: 'userinfo,openid', answer: 411 },
  { clientName: '旧版报表 Old reports', scope: 'openid', answer: 410 },
]

/** All of them open the web application at this address. */
export const applications = (site: string, files: Files): Application[] =>
  entries.map((entry, place) => ({
    ...entry,
    id: `18600000000000000${10 + place}`,
    clientId: `${1001 + place}`,
    clientSecret: `practice-secret-${place + 1}`,
    clientLogo: files.store(`app-${place}.png`, () => landscape(128, 128, place + 5)),
    callbackUrl: `${site}/?app=${place + 1}&from=client`,
  }))
