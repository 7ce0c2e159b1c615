import { join } from 'node:path'
import { loadEnv } from 'vite'

type Settings = Record<string, string>

const isHostName = (host: string): boolean =>
  URL.canParse(`https://${host}`) && new URL(`https://${host}`).hostname === host
const isPort = (port: string): boolean => /^[1-9]\d*$/.test(port) && Number(port) < 65536

/** Pages that came over https can't use the plain protocol, except on this machine. */
const isProtocol =
  (secure: string, plain: string) =>
  (value: string, { VITE_TYPE, VITE_TIQ_HOST }: Settings): boolean =>
    value === secure || (value === plain && (VITE_TYPE !== 'WEB' || VITE_TIQ_HOST === '127.0.0.1'))

/** What each setting must be for the client to work. */
const RULES: { name: string; demand: string; isMet: (value: string, settings: Settings) => boolean }[] = [
  {
    name: 'VITE_TIQ_HOST',
    demand: 'the name of your server, such as chat.example.org',
    isMet: (host) => isHostName(host) && host !== 'localhost',
  },
  {
    name: 'VITE_TIQ_HTTP_PROTOCOL',
    demand: 'https (or http, but not for browsers)',
    isMet: isProtocol('https', 'http'),
  },
  { name: 'VITE_TIQ_WS_PROTOCOL', demand: 'wss (or ws, but not for browsers)', isMet: isProtocol('wss', 'ws') },
  { name: 'VITE_TIQ_HTTP_PORT', demand: 'a port from 1 to 65535', isMet: isPort },
  { name: 'VITE_TIQ_WS_PORT', demand: 'a port from 1 to 65535', isMet: isPort },
  {
    name: 'VITE_TIQ_UPDATES',
    demand: 'the https address of your updates, such as https://chat.example.org/updates',
    isMet: (address, { VITE_TYPE }) => VITE_TYPE === 'WEB' || (/^https:\/\//.test(address) && URL.canParse(address)),
  },
]

/** Loads the settings of a production build. Throws if one is missing or wrong. */
export function loadSettings(mode: string): Settings {
  const settings = loadEnv(mode, join(import.meta.dirname, '../ui'))
  for (const { name, demand, isMet } of RULES) {
    const value = settings[name] ?? ''
    if (isMet(value, settings)) continue
    const message = `Set ${name} in ui/.env.local to ${demand}. Now it is "${value}".`
    throw Object.assign(new Error(message), { stack: message }) // Vite and electron-builder print the stack
  }
  return settings
}
