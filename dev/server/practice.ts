import { MediaRooms } from './rooms/MediaRooms'
import { seedDisk } from './seed/disks'
import { writeMails } from './seed/mails'
import { seed } from './seed/organisation'
import { Captchas } from './state/captchas'
import { Disks } from './state/disks'
import { createFaults } from './state/faults'
import { Files } from './state/files'
import { Journal } from './state/journal'
import { Mails } from './state/mails'
import type { Organisation } from './state/organisation'
import { Post } from './state/post'
import { QrCodes } from './state/qrCodes'
import { SignIns } from './state/signIns'
import { Sockets } from './state/sockets'

/** Everything the services share. */
export interface Practice {
  /** Address of the external web application. */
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
    disks: new Disks(files, organisation, seedDisk),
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
