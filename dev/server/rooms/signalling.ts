/*
 * Accepts the signalling connections of media clients and turns each admitted one into a `Member`
 * with a peer connection of its own. The token and the join request, which may hold a first offer,
 * both come in the query of the address. The state and the members belong to `rooms` and are read
 * anew for each request, so a change of state applies to the next client at once.
 */
import { createServer, type IncomingMessage } from 'node:http'
import type { AddressInfo } from 'node:net'
import { gunzipSync } from 'node:zlib'
import {
  JoinRequest,
  LeaveRequest_Action,
  SignalResponse,
  WrappedJoinRequest,
  WrappedJoinRequest_Compression,
} from '@livekit/protocol'
import { WebSocketServer } from 'ws'
import { listenOn } from '../listen'
import { openConnection, startAddressServer } from './connection'
import { Member, type Ticket } from './Member'

const queryOf = ({ url = '/' }: IncomingMessage) => new URL(url, 'http://rooms').searchParams

function readJoinRequest(query: URLSearchParams) {
  const wrapped = Buffer.from(query.get('join_request') ?? '', 'base64url')
  const { compression, joinRequest } = WrappedJoinRequest.fromBinary(wrapped)
  return JoinRequest.fromBinary(
    compression === WrappedJoinRequest_Compression.GZIP ? gunzipSync(joinRequest) : joinRequest,
  )
}

const enterAnew = () =>
  new SignalResponse({ message: { case: 'leave', value: { action: LeaveRequest_Action.RECONNECT } } }).toBinary()

interface Rooms {
  state: 'open' | 'silent' | 'gone'
  members: Set<Member>
  findTicket: (token: string | null) => Ticket | undefined
}

/** The WebSocket server that the clients' media library connects to, on a free port. */
export async function startSignalling(host: string, rooms: Rooms) {
  const addressServer = await startAddressServer()
  // A refused client asks here for the reason.
  const http = createServer((request, response) => {
    if (rooms.state !== 'open') return request.destroy()
    const isAdmitted = rooms.findTicket(queryOf(request).get('access_token'))
    response.writeHead(isAdmitted ? 200 : 401, { 'Access-Control-Allow-Origin': '*' }).end()
  })
  const upgrades = new WebSocketServer({ noServer: true })
  http.on('upgrade', (request, socket, head) => {
    socket.on('error', () => socket.destroy())
    const query = queryOf(request)
    const ticket = rooms.findTicket(query.get('access_token'))
    if (rooms.state === 'gone') return socket.destroy()
    // The connection is still plain HTTP here, so the refusal is written as a bare status line
    // with an empty line after it.
    if (!ticket) return socket.end('HTTP/1.1 401 Unauthorized\r\n\r\n')
    upgrades.handleUpgrade(request, socket, head, (client) => {
      // The handshake has succeeded by now: the client has an open socket on which nothing ever
      // arrives.
      if (rooms.state === 'silent') return
      const { reconnect, publisherOffer } = readJoinRequest(query)
      // This server resumes no sessions: the media library then joins the room again.
      if (reconnect) return client.send(enterAnew())
      new Member(ticket, rooms.members, client, openConnection(addressServer)).enter(publisherOffer)
    })
  })
  await listenOn(http, host, 0)
  const { port } = http.address() as AddressInfo
  return {
    address: `ws://${host}:${port}`,
    close() {
      // The HTTP server no longer counts upgraded sockets among its connections, so
      // `closeAllConnections` would leave them open. Ending them also makes their members leave.
      for (const client of upgrades.clients) client.terminate()
      http.close()
      http.closeAllConnections()
    },
  }
}
