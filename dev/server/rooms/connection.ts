/*
 * Keeps the media connections on the loopback address. A small UDP server turns down every STUN
 * request, and each peer connection uses it as its ICE server. It has to listen first, because the
 * system chooses its port and `openConnection` needs the finished address.
 */
import { createSocket } from 'node:dgram'
import { once } from 'node:events'
import { RTCPeerConnection, RTCRtpCodecParameters, useSdesMid, useSdesRTPStreamId, useTransportWideCC } from 'werift'

const here = '127.0.0.1'
const feedback = [{ type: 'nack' }, { type: 'nack', parameter: 'pli' }, { type: 'ccm', parameter: 'fir' }]

/** Refuses STUN requests at once. Without such a server the connections would wait for a timeout. */
export async function startAddressServer() {
  const socket = createSocket('udp4').unref()
  socket.on('message', (request, from) => {
    // The first 20 bytes are the STUN header. Its copy keeps the transaction id by which the
    // client matches the reply; only the type, now a binding error, and the length, now 0, change.
    const refusal = Buffer.from(request.subarray(0, 20))
    refusal.writeUInt16BE(0x0111, 0)
    refusal.writeUInt16BE(0, 2)
    socket.send(refusal, from.port, from.address)
  })
  await once(socket.bind(0, here), 'listening')
  return `stun:${here}:${socket.address().port}`
}

/** Creates the connection to a client, on this machine only. */
export const openConnection = (addressServer: string) =>
  new RTCPeerConnection({
    codecs: {
      audio: [new RTCRtpCodecParameters({ mimeType: 'audio/opus', clockRate: 48_000, channels: 2 })],
      video: [
        new RTCRtpCodecParameters({
          mimeType: 'video/VP8',
          clockRate: 90_000,
          rtcpFeedback: [...feedback, { type: 'transport-cc' }],
        }),
      ],
    },
    headerExtensions: { audio: [useSdesMid()], video: [useSdesMid(), useSdesRTPStreamId(), useTransportWideCC()] },
    iceServers: [{ urls: addressServer }],
    iceUseIpv4: false,
    iceUseIpv6: false,
    iceAdditionalHostAddresses: [here],
    bundlePolicy: 'max-bundle',
  })
