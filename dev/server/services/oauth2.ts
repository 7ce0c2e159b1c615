/*
 * Plays the server side of an OAuth 2 consent page and manages the registered applications. A
 * request must match a registered application; then it gets a redirect address with a code, or the
 * application's own answer code. Confirming repeats the same checks before it gives out a code.
 * The management routes demand a permission and edit the shared array in place.
 */
import { randomUUID } from 'node:crypto'
import type { OauthClient } from '../../../ui/plugins/oauth2/types'
import type { Practice } from '../practice'
import { json, on } from '../router'
import type { Application } from '../seed/applications'
import { newId } from '../state/organisation'
import { Refusal } from '../texts'
import { demand } from './config'

export const oauth2 = ({ applications }: Practice) => {
  const find = (fits: (application: Application) => boolean) => {
    const found = applications.find(fits)
    if (!found) throw new Refusal('NOT_FOUND')
    return found
  }

  /** Returns the application that requests access, if its redirect address is the registered one. */
  const asking = (form: URLSearchParams) => {
    const application = find(({ clientId }) => clientId === form.get('client_id'))
    const { callbackUrl, scope } = application
    // The scope is compared as one text, so the same scopes in another order are refused.
    if (form.get('redirect_uri') !== callbackUrl || form.get('scope') !== scope) throw new Refusal('PARAM_INVALID')
    return application
  }
  const letIn = ({ callbackUrl }: Application) => {
    const address = new URL(callbackUrl)
    // Other parameters of the callback stay: "?a=1" becomes "?a=1&code=" and the new code.
    address.searchParams.set('code', randomUUID())
    return json({ code: 200, msg: 'ok', redirect_uri: address.href })
  }

  return [
    on('GET /tiq/plugin/oauth2/app', () =>
      applications.map(({ clientId, clientName, clientLogo, scope, callbackUrl }) => ({
        clientId,
        clientName,
        clientLogo,
        scope,
        callbackUrl,
      })),
    ),

    on('GET /oauth2/getRedirectUri', ({ query }) => {
      const application = asking(query)
      const { answer } = application
      // With answer 200 the application gets its code without a confirmation. Other answers go to
      // the page as they are.
      return answer === 200
        ? letIn(application)
        : json({ code: answer, msg: answer === 411 ? '' : '<b>已停用</b> Retired' })
    }),
    on('POST /oauth2/doConfirm', ({ raw }) => letIn(asking(new URLSearchParams(raw.toString())))),

    on('GET /tiq/plugin/oauth2/client', ({ me }) => {
      demand(me, 'tiq:plugin:oauth2')
      return applications
    }),
    on('POST /tiq/plugin/oauth2/client', ({ me, body }) => {
      demand(me, 'tiq:plugin:oauth2')
      const id = newId()
      // The client id is the end of the record id: "abc123456" gives "123456".
      const secrets = { clientId: id.slice(-6), clientSecret: randomUUID() }
      // The fields after the spread win over the body. With answer 411, a new application gets a
      // code just through the confirmation.
      applications.push({ ...(body as OauthClient), id, ...secrets, answer: 411 })
    }),
    on('PUT /tiq/plugin/oauth2/client', ({ me, body }) => {
      demand(me, 'tiq:plugin:oauth2')
      const changed = body as Application
      // The record is changed in place, so fields that the body leaves out keep their value.
      Object.assign(
        find(({ id }) => id === changed.id),
        changed,
      )
    }),
    on('DELETE /tiq/plugin/oauth2/client/:id', ({ me, params }) => {
      demand(me, 'tiq:plugin:oauth2')
      const gone = find(({ id }) => id === params.id)
      // find has already refused an unknown id. Otherwise indexOf could give -1, and splice would
      // remove the last application.
      applications.splice(applications.indexOf(gone), 1)
    }),
  ]
}
