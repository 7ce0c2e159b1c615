/*
 * Checks that loadSettings() throws for a production build when one setting is wrong, and that the
 * error names this setting. Each row holds one bad value, tried on an app build unless the row
 * says 'WEB'.
 */
import { afterEach, expect, it, vi } from 'vitest'
import { loadSettings } from './settings'

afterEach(() => vi.unstubAllEnvs())

const SOUND = { VITE_TIQ_HOST: 'chat.example.org', VITE_TIQ_UPDATES: 'https://chat.example.org/updates' }

it.each([
  ['VITE_TIQ_HOST', 'localhost'],
  ['VITE_TIQ_HOST', ''],
  ['VITE_TIQ_HOST', 'https://chat.example.org'],
  ['VITE_TIQ_HOST', 'chat.example.org:8080'],
  ['VITE_TIQ_HTTP_PROTOCOL', 'https://'],
  ['VITE_TIQ_WS_PORT', 'wss'],
  ['VITE_TIQ_WS_PORT', '99999'],
  ['VITE_TIQ_HTTP_PORT', '8080.5'],
  ['VITE_TIQ_UPDATES', ''],
  ['VITE_TIQ_UPDATES', 'http://chat.example.org/updates'],
  ['VITE_TIQ_UPDATES', 'https://chat.example.org:99999/updates'],
  ['VITE_TIQ_HTTP_PROTOCOL', 'http', 'WEB'],
  ['VITE_TIQ_WS_PROTOCOL', 'ws', 'WEB'],
])('refuses a build with %s=%s, and names the setting', (name, value, type = 'APP') => {
  vi.stubEnv('VITE_TYPE', type)
  for (const [sound, given] of Object.entries(SOUND)) vi.stubEnv(sound, given)
  // Shows that the base values pass, so the failure below can only come from the one value changed
  // in between.
  expect(() => loadSettings('production')).not.toThrow()
  vi.stubEnv(name, value)
  expect(() => loadSettings('production')).toThrow(`Set ${name} in ui/.env.local`)
})
