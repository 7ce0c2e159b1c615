import { Disks } from './disks'
import { createFaults } from './faults'
import { Journal } from './journal'
import { Mails } from './mails'
import type { Organisation } from './organisation'
import { Post } from './post'
import { MediaRooms } from './rooms/MediaRooms'
import { writeMails } from './seed/mails'
import { seed } from './seed/organisation'
import { Captchas } from './services/captcha'
import { QrCodes } from './services/qrcode'
import { SignIns } from './services/session'
import { Files } from './services/uploads'
import { Sockets } from './sockets'

/** Everything the services share. */
export interface Practice {
  /** Address of the outside web application. */
  site: string
  organisation: Organisation
  files: Files
  disks: Disks
  mails: Mails
  signIns: SignIns
  captchas: Captchas
  qrCodes: QrCodes
  sockets: Sockets
  post: Post
  rooms: MediaRooms
  faults: ReturnType<typeof createFaults>
  journal: Journal
}

export function createPractice(base: string, site: string): Practice {
  const files = new Files(base)
  const organisation = seed(files)
  const mails = new Mails(organisation)
  writeMails(mails, organisation, files)
  const faults = createFaults()
  const journal = new Journal()
  const signIns = new SignIns()
  const sockets = new Sockets(organisation, signIns, journal)
  return {
    site,
    organisation,
    files,
    disks: new Disks(files, organisation),
    mails,
    signIns,
    captchas: new Captchas(),
    qrCodes: new QrCodes((person, device) => signIns.add(person, device)),
    sockets,
    post: new Post(organisation, sockets, files, faults),
    rooms: new MediaRooms(new URL(base).hostname),
    faults,
    journal,
  }
}
