import { once } from 'node:events'
import { createServer, type IncomingMessage, type Server, type ServerResponse } from 'node:http'
import { type WebSocket, WebSocketServer } from 'ws'

/** What happens to new WebSockets: refused, never answered, or opened and then silent, until the given time. */
export interface SocketMode {
  sockets: 'open' | 'refused' | 'unanswered' | 'silent'
  until: number
}

interface Options {
  hosts: string[]
  httpPort: number
  wsPort: number
  socketMode: SocketMode
  answer: (request: IncomingMessage, response: ServerResponse) => void
  welcome: (socket: WebSocket, language: string | null, silent: boolean) => void
}

/** Opens both ports on every address. Returns a function that closes them and all their connections. */
export async function listen({ hosts, httpPort, wsPort, socketMode, answer, welcome }: Options) {
  const upgrades = new WebSocketServer({ noServer: true })
  const visitors = new Set<{ destroy: () => unknown }>()

  const greet = (server: Server) =>
    server.on('upgrade', (request, socket, head) => {
      visitors.add(socket)
      socket.on('close', () => visitors.delete(socket))
      socket.on('error', () => socket.destroy())
      const state = Date.now() < socketMode.until ? socketMode.sockets : 'open'
      if (state === 'refused') socket.destroy()
      if (state === 'refused' || state === 'unanswered') return
      const language = new URL(request.url ?? '/', 'http://client').searchParams.get('lang')
      upgrades.handleUpgrade(request, socket, head, (opened) => welcome(opened, language, state === 'silent'))
    })

  const close = await listenOnAll(hosts, {
    [httpPort]: () => createServer(answer),
    [wsPort]: () => greet(createServer()),
  })
  return async () => {
    for (const visitor of visitors) visitor.destroy()
    await close()
  }
}

/** Opens each port on every address, or none if one is taken. Returns a function that closes them. */
export async function listenOnAll(hosts: string[], ports: Record<number, () => Server>) {
  const servers: Server[] = []
  const close = async () => {
    await Promise.all(
      servers.map((server) => {
        server.closeAllConnections()
        return new Promise((resolve) => server.close(resolve))
      }),
    )
  }

  try {
    for (const host of hosts)
      for (const [port, create] of Object.entries(ports)) servers.push(await listenOn(create(), host, Number(port)))
  } catch (error) {
    await close()
    throw error
  }
  return close
}

export async function listenOn(server: Server, host: string, port: number) {
  try {
    server.listen(port, host)
    await once(server, 'listening')
  } catch (error) {
    const { code } = error as NodeJS.ErrnoException
    if (code === 'EADDRINUSE')
      throw new Error(`Port ${port} on ${host} is taken, perhaps by a practice server that still runs.`)
    // Without IPv6 the machine has only the IPv4 loopback address.
    if (host !== '::1' || (code !== 'EADDRNOTAVAIL' && code !== 'EAFNOSUPPORT')) throw error
  }
  return server
}
