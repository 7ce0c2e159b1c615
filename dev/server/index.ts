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
  /** One loopback address. "localhost" opens the IPv4 and the IPv6 address. */
  host?: string
  httpPort?: number
  wsPort?: number
  /** Returns the folder of the client for browsers. If given, the server also serves that client. */
  pages?: () => Promise<string>
}

/** Starts the practice server: in memory, and reachable from this machine only. */
export async function startServer({ host = 'localhost', httpPort = 8080, wsPort = 9326, pages }: Options = {}) {
  const hosts = host === 'localhost' ? ['127.0.0.1', '::1'] : [host]
  const sitePort = httpPort + 10
  // The external web application keeps running when the server stops. It also reserves the address for the restart.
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
