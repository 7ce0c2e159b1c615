/*
 * Gathers the routes of the services into the two lists that openServices returns. Each service is
 * a function that receives the shared practice and returns its routes, so all of them work on the
 * same state. Those that need none simply ignore the argument.
 */
import type { Practice } from '../practice'
import type { FrameRoute, Route } from '../router'
import { ai } from './ai'
import { calls } from './calls'
import { captcha } from './captcha'
import { chatFiles } from './chatFiles'
import { chats } from './chats'
import { cloudDisk } from './cloudDisk'
import { cloudDiskBin } from './cloudDiskBin'
import { cloudDiskSharing } from './cloudDiskSharing'
import { collects } from './collects'
import { config } from './config'
import { departments } from './departments'
import { friends } from './friends'
import { groupInvites } from './groupInvites'
import { groups } from './groups'
import { immunity } from './immunity'
import { logs } from './logs'
import { mail } from './mail'
import { map } from './map'
import { mcp } from './mcp'
import { meetings } from './meetings'
import { messages } from './messages'
import { oauth2 } from './oauth2'
import { qrcode } from './qrcode'
import { sensitiveWords } from './sensitiveWords'
import { session } from './session'
import { settings } from './settings'
import { solitaire } from './solitaire'
import { uploads } from './uploads'
import { users } from './users'

/**
 * A service has to be listed here for its routes to be collected. The order here is also the order
 * of the routes in the result.
 */
const services = [
  ai,
  calls,
  captcha,
  chatFiles,
  chats,
  cloudDisk,
  cloudDiskBin,
  cloudDiskSharing,
  collects,
  config,
  departments,
  friends,
  groupInvites,
  groups,
  immunity,
  logs,
  mail,
  map,
  mcp,
  meetings,
  messages,
  oauth2,
  qrcode,
  sensitiveWords,
  session,
  settings,
  solitaire,
  uploads,
  users,
]

/** Collects the calls and frames of all services. */
export function openServices(practice: Practice) {
  const routes = services.flatMap<Route | FrameRoute>((service) => service(practice))
  // The two kinds of route are told apart by their keys: calls have a method, frames a code. A
  // route with neither would be dropped silently.
  return {
    calls: routes.filter((route) => 'method' in route),
    frames: routes.filter((route) => 'code' in route),
  }
}
