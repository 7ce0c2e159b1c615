/*
 * Hands out the organisation's settings and the caller's permissions, and provides the permission
 * check demand.
 */
import type { Practice } from '../practice'
import { on, openTo } from '../router'
import type { Person } from '../state/organisation'
import { Refusal } from '../texts'

/**
 * Returns nothing when the permission is held, so call it before the work it guards.
 */
export function demand({ permissions }: Person, permission: string) {
  if (!permissions.includes(permission)) throw new Refusal('FORBIDDEN')
}

export const config = ({ organisation }: Practice) => [
  on('GET /tiq/server/config', () => organisation.config),
  openTo('GET /tiq/server/config/branding', () => {
    const { appName, appLogoUrl } = organisation.config
    return { appName, appLogoUrl }
  }),
  on('GET /tiq/server/config/permission', ({ me }) => me.permissions),
]
