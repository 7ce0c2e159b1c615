import type { Practice } from '../practice'
import { on, onFrame } from '../router'

export const calls = ({ rooms, sockets }: Practice) => [
  on('GET /tiq/plugin/video/url', () => rooms.open()),
  on('GET /tiq/plugin/video/:roomId/token', ({ me, params }) => rooms.admit(me.user.id, params.roomId)),

  // The server only forwards these frames between the two clients.
  ...['video-call', 'video-close', 'video-busy'].map((code) =>
    onFrame(code, ({ message }) => sockets.push([message.chatId], code, message)),
  ),
]
