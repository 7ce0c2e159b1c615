/*
 * Sends a finished reply while disturbing how its body travels: without a length, incomplete, byte
 * by byte or compressed. The body becomes a buffer first, so that lengths and halves count bytes,
 * not characters.
 */
import type { IncomingMessage, ServerResponse } from 'node:http'
import { setTimeout as pause } from 'node:timers/promises'
import { gzipSync } from 'node:zlib'
import type { Reply } from './router'
import type { BodyFault } from './state/faults'

/** Sends a response whose body has this fault. */
export async function deliver(request: IncomingMessage, response: ServerResponse, reply: Reply, fault: BodyFault) {
  const body = Buffer.from(reply.body ?? '')
  const half = body.subarray(0, Math.ceil(body.length / 2))
  // Without this header Node sends the body in chunks, and the client cannot know the total in
  // advance.
  const { 'Content-Length': _length, ...unmeasured } = reply.headers
  switch (fault) {
    case 'unmeasured':
      response.writeHead(reply.status, unmeasured).write(half)
      response.end(body.subarray(half.length))
      return
    case 'silent':
    case 'cut':
      // Announces the whole length but sends half, so the client keeps waiting for the rest;
      // `silent` leaves it at that.
      response.writeHead(reply.status, { ...reply.headers, 'Content-Length': body.length }).write(half)
      await pause(100)
      if (fault === 'cut') response.destroy()
      return
    case 'dripping':
      response.writeHead(reply.status, { ...reply.headers, 'Content-Length': body.length })
      for (const byte of body) {
        response.write(Buffer.of(byte))
        await pause(1)
      }
      response.end()
      return
    case 'packed': {
      const isWanted = /gzip/.test(String(request.headers['accept-encoding']))
      const packed = isWanted ? gzipSync(body) : body
      const encoding = isWanted ? { 'Content-Encoding': 'gzip' } : {}
      response.writeHead(reply.status, { ...reply.headers, ...encoding, 'Content-Length': packed.length }).end(packed)
    }
  }
}
