import { createServer } from 'node:http'
import { WebSocketServer } from 'ws'
import { answerCalls } from './calls'
import { createControl } from './control'
import { listen } from './listen'
import { createPractice } from './practice'
import { password, staff } from './seed/people'

interface Options {
  /** One loopback address; "localhost" has two. */
  host?: string
  httpPort?: number
  wsPort?: number
}

/** The organisation's server as the client sees it: in memory, and for this machine only. */
export async function startServer({ host = 'localhost', httpPort = 8080, wsPort = 9326 }: Options = {}) {
  const hosts = host === 'localhost' ? ['127.0.0.1', '::1'] : [host]
  const practice = createPractice(`http://${host}:${httpPort}`)
  const door = { refusesUntil: 0 }

  const open = async () => {
    const http = hosts.map(() => createServer((request, response) => void answer(request, response)))
    const sockets = hosts.map(() => createServer())
    const upgrades = new WebSocketServer({ noServer: true })
    for (const server of sockets)
      server.on('upgrade', (request, socket, head) => {
        if (Date.now() < door.refusesUntil) return socket.destroy()
        const language = new URL(request.url ?? '/', 'http://client').searchParams.get('lang')
        upgrades.handleUpgrade(request, socket, head, (webSocket) => practice.sockets.open(webSocket, language))
      })
    const close = async () => {
      practice.sockets.closeAll()
      await Promise.all(
        [...http, ...sockets].map((server) => {
          server.closeAllConnections()
          return new Promise((resolve) => server.close(resolve))
        }),
      )
    }
    try {
      await listen(http, hosts, httpPort)
      await listen(sockets, hosts, wsPort)
    } catch (error) {
      await close()
      throw error
    }
    return close
  }

  const control = createControl(practice, door, {
    leave: () => close(),
    comeBack: async () => {
      close = await open()
    },
  })
  const answer = answerCalls(practice, control)
  let close = await open()

  return {
    close: () => close(),
    accounts: staff.map(({ loginName, name, about }) => ({ loginName, name, about, password })),
    control,
  }
}
