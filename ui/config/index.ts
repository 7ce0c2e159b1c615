import { version } from '../../package.json'

const env = import.meta.env

/** Settings of the build. The server's configuration is loaded at run time. */
export const tiqConfig = Object.freeze({
  host: env.VITE_TIQ_HOST,
  httProtocol: env.VITE_TIQ_HTTP_PROTOCOL,
  httPort: Number(env.VITE_TIQ_HTTP_PORT),
  wsProtocol: env.VITE_TIQ_WS_PROTOCOL,
  wsPort: Number(env.VITE_TIQ_WS_PORT),
  client: env.VITE_TIQ_CLIENT,
  name: env.VITE_TIQ_NAME,
  soundPath: env.VITE_TIQ_SOUND_PATH,
})

export const packageJson = Object.freeze({ version })
