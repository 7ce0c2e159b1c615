/*
 * Creates the state of the practice server and fills it with seed data. Objects that several parts
 * need, such as the files, the organisation and the sockets, are made once and passed on, so that
 * all work on the same state. This fixes the order: files come before the organisation, and both
 * before the mails.
 */
import { MediaRooms } from './rooms/MediaRooms'
import { type Application, applications } from './seed/applications'
import { seedDisk } from './seed/disks'
import { writeMails } from './seed/mails'
import { mcpClients as seededClients } from './seed/mcpClients'
import { seed } from './seed/organisation'
import { words } from './seed/sensitiveWords'
import { Assistants } from './state/assistants'
import { Captchas } from './state/captchas'
import { Disks } from './state/disks'
import { createFaults } from './state/faults'
import { Files } from './state/files'
import { Journal } from './state/journal'
import { Mails } from './state/mails'
import { McpClients } from './state/mcpClients'
import { newId, type Organisation } from './state/organisation'
import { Post } from './state/post'
import { QrCodes } from './state/qrCodes'
import { SignIns } from './state/signIns'
import { Sockets } from './state/sockets'

/** Everything the services share. */
export interface Practice {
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
  /**
   * Shared with `post`, so a fault added here is seen there too.
   */
  faults: ReturnType<typeof createFaults>
  journal: Journal
  assistants: Assistants
  mcpClients: McpClients
  /** The external web applications. */
  applications: Application[]
  sensitiveWords: { id: string; word: string }[]
  /** The entries of each sign-up list. */
  signUpLists: Map<string, { username: string; content: string }[]>
}

/**
 * `base` is the server's own address, given to the files and, as a bare host name, to the media
 * rooms; `site` is the address for the external applications.
 */
export function createPractice(base: string, site: string): Practice {
  const files = new Files(base)
  const organisation = seed(files)
  const mails = new Mails(organisation)
  writeMails(mails, organisation, files)
  const faults = createFaults()
  const journal = new Journal()
  const signIns = new SignIns()
  const sockets = new Sockets(organisation, signIns, journal)
  const mcpClients = new McpClients()
  // The seeded clients belong to this person. If the login name is missing from the seed, the list
  // of clients stays empty and nothing fails.
  const lilei = [...organisation.people.values()].find(({ user }) => user.loginName === 'lilei')
  for (const client of seededClients) {
    // The seed entry is spread last, so its fields replace these defaults.
    if (lilei) mcpClients.add(lilei, { clientName: '', scope: '', status: '1', ...client })
  }
  return {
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
    assistants: new Assistants(),
    mcpClients,
    applications: applications(site, files),
    sensitiveWords: words.map((word) => ({ id: newId(), word })),
    signUpLists: new Map(),
  }
}
