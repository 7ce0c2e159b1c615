import { type AnswerFault, Faults } from './faults'
import { answerFrames, refusedFrames } from './frames'
import { Journal } from './journal'
import type { Organisation } from './organisation'
import { Post } from './post'
import { seed } from './seed/organisation'
import { Captchas } from './services/captcha'
import { QrCodes } from './services/qrcode'
import { SignIns } from './services/session'
import { Files } from './services/uploads'
import { Sockets } from './sockets'

/** Everything the services share. */
export interface Practice {
  organisation: Organisation
  files: Files
  signIns: SignIns
  captchas: Captchas
  qrCodes: QrCodes
  sockets: Sockets
  post: Post
  /** Faults of answers, by call: "GET /tiq/server/friends". */
  answers: Faults<AnswerFault>
  refusedFrames: Faults<string>
  journal: Journal
}

export function createPractice(base: string): Practice {
  const files = new Files(base)
  const organisation = seed(files)
  const signIns = new SignIns()
  const journal = new Journal()
  const sockets = new Sockets(organisation, signIns, journal)
  const post = new Post(organisation, sockets, files)
  const refused = refusedFrames()
  answerFrames(sockets, post, refused)
  return {
    organisation,
    files,
    signIns,
    captchas: new Captchas(),
    qrCodes: new QrCodes((person, device) => signIns.add(person, device)),
    sockets,
    post,
    answers: new Faults(),
    refusedFrames: refused,
    journal,
  }
}
