/*
 * Serves the mail boxes of the signed-in person. The lists filter the copies that the mail store
 * returns for that person, and the marks for read and starred are written straight onto the mail
 * of such a copy. Sending is the one action that also pushes a frame to other people.
 */
import type { MailBox } from '../../../ui/plugins/tiqmail/types'
import type { Practice } from '../practice'
import { on } from '../router'
import { type Letter, mailPage } from '../state/mails'
import type { Person } from '../state/organisation'

const BASE = '/tiq/plugin/tiqmail'
const BOXES = ['inbox', 'outbox', 'drafts'] satisfies MailBox[]

/**
 * The letter is stored before the push, so a client that reloads its inbox on the frame asks after
 * the store has run. The draft is dropped after the send, so a send that throws leaves it in
 * place.
 */
export function sendMail({ mails, sockets }: Practice, me: Person, letter: Letter) {
  const fromId = me.user.id
  mails.send(me, letter)
  mails.dropDraft(me, letter)
  // Copy receivers are optional and get the same frame as direct ones.
  const receivers = [...letter.receiverIds, ...(letter.copyIds ?? [])]
  sockets.push(receivers, 'mail', { chatId: fromId, fromId, timestamp: Date.now() })
}

export const mail = (practice: Practice) => {
  const { mails } = practice
  const inbox = (me: Person) => mails.of(me).filter(({ box }) => box === 'inbox')
  const unread = (me: Person) => inbox(me).filter((copy) => copy.mail.isRead === '0')

  return [
    ...BOXES.map((name) =>
      on(`GET ${BASE}/${name}`, ({ me, query }) =>
        mailPage(
          mails.of(me).filter(({ box }) => box === name),
          query,
        ),
      ),
    ),
    on(`GET ${BASE}/starred`, ({ me, query }) =>
      mailPage(
        mails.of(me).filter((copy) => copy.mail.starred === '1'),
        query,
      ),
    ),
    on(`GET ${BASE}/trash`, ({ me, query }) => mailPage(mails.of(me, true), query)),
    on(`GET ${BASE}/unread/count`, ({ me }) => unread(me).length),
    on(`GET ${BASE}/:id`, ({ me, params }) => mails.find(me, params.id).mail),

    on(`POST ${BASE}/send`, ({ me, body }) => sendMail(practice, me, body as Letter)),
    on(`POST ${BASE}/draft`, ({ me, body }) => mails.saveDraft(me, body as Letter)),

    on(`PUT ${BASE}/inbox/read-all`, ({ me }) => {
      // The list is taken before the marks change. Filtering again after the loop would find
      // nothing, and the answer would be 0 instead of the number marked.
      const marked = unread(me)
      for (const copy of marked) copy.mail.isRead = '1'
      return marked.length
    }),
    on(`PUT ${BASE}/:id/read`, ({ me, params }) => {
      mails.find(me, params.id).mail.isRead = '1'
    }),
    on(`PUT ${BASE}/:box/:id/star`, ({ me, params, query }) => {
      // Just the text "true" sets the star. Another value or a missing parameter clears it.
      mails.find(me, params.id).mail.starred = query.get('starred') === 'true' ? '1' : '0'
    }),

    on(`DELETE ${BASE}/:box`, ({ me, params, body }) => mails.move(me, params.box, body as string[], true)),
    on(`POST ${BASE}/trash/:box/restore`, ({ me, params, body }) =>
      mails.move(me, params.box, body as string[], false),
    ),
    on(`DELETE ${BASE}/trash/:box`, ({ me, params, body }) => mails.remove(me, params.box, body as string[])),
    on(`DELETE ${BASE}/trash/:box/empty`, ({ me, params }) => mails.remove(me, params.box)),
  ]
}
