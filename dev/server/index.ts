import { createServer } from 'node:http'
import { answerCalls } from './calls'
import { createControl } from './control'
import { answerFrames } from './frames'
import { listen, listenOnAll, type SocketMode } from './listen'
import { createPractice } from './practice'
import { password, staff } from './seed/people'
import { openServices } from './services'
import { showSite } from './site'

interface Options {
  /** One loopback address; "localhost" has two. */
  host?: string
  httpPort?: number
  wsPort?: number
  /** Tells the folder with the client for browsers, which is then served as well. */
  pages?: () => Promise<string>
}

/** The organisation's server as the client sees it: in memory, and for this machine only. */
export async function startServer({ host = 'localhost', httpPort = 8080, wsPort = 9326, pages }: Options = {}) {
  const hosts = host === 'localhost' ? ['127.0.0.1', '::1'] : [host]
  const sitePort = httpPort + 10
  // The outside web application is somebody else's: it stays when the server leaves. So nobody takes the address meanwhile.
  const closeSite = await listenOnAll(hosts, { [sitePort]: () => createServer(showSite) })
  const practice = createPractice(`http://${host}:${httpPort}`, `http://${host}:${sitePort}`)
  const socketMode: SocketMode = { sockets: 'open', until: 0 }
  const control = createControl(practice, socketMode, {
    leave: () => close(),
    comeBack: async () => {
      if (!over) close = await open()
    },
  })
  const { calls, frames } = openServices(practice)
  const answer = answerCalls(practice, calls, control, pages)
  answerFrames(practice, frames)
  const open = () =>
    listen({
      hosts,
      httpPort,
      wsPort,
      socketMode,
      answer,
      welcome: (socket, language, silent) => practice.sockets.open(socket, language, silent),
    })

  let over = false
  let close = await open().catch(async (error) => {
    await closeSite()
    throw error
  })
  return {
    close: async () => {
      over = true
      await Promise.all([close(), closeSite(), practice.rooms.close()])
    },
    accounts: staff.map(({ loginName, name = '', about }) => ({ loginName, name, about, password })),
    control,
  }
}
