import { once } from 'node:events'
import type { Server } from 'node:http'

/** Opens the server on every address, or says in one sentence why it can't. */
export async function listen(servers: Server[], hosts: string[], port: number) {
  for (const [place, host] of hosts.entries()) {
    const server = servers[place]
    if (!server) continue
    try {
      server.listen(port, host)
      await once(server, 'listening')
    } catch (error) {
      const { code } = error as NodeJS.ErrnoException
      // A machine without IPv6 still has the other loopback address.
      if (host === '::1' && (code === 'EADDRNOTAVAIL' || code === 'EAFNOSUPPORT')) continue
      if (code !== 'EADDRINUSE') throw error
      throw new Error(`Port ${port} on ${host} is taken, perhaps by a practice server that still runs.`)
    }
  }
}
