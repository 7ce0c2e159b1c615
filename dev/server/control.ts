import { extname } from 'node:path'
import type { CloudDiskConfig } from '../../ui/plugins/cloud-disk/types'
import type { Message, Setting, SysConfig } from '../../ui/types'
import type { SocketMode } from './listen'
import type { Practice } from './practice'
import type { MediaRooms } from './rooms/MediaRooms'
import { password } from './seed/people'
import { sendMail } from './services/mail'
import { kick } from './services/session'
import { changeSetting } from './services/settings'
import type { AnswerFault, EchoFault } from './state/faults'
import { befriend, findByLogin, newId, newPerson, type Organisation, type Team } from './state/organisation'

const pause = (time: number) => new Promise((resolve) => setTimeout(resolve, time))

interface Flood {
  /** Milliseconds between two messages. */
  every?: number
  /** Number of the user's groups that receive the messages. */
  chats?: number
}

/** Functions by which a developer or a test controls the server. Users are given by login name. */
export function createControl(
  practice: Practice,
  socketMode: SocketMode,
  { leave, comeBack }: { leave: () => Promise<void>; comeBack: () => Promise<void> },
) {
  const { organisation, signIns, captchas, qrCodes, sockets, post, rooms, faults, files } = practice
  const person = (loginName: string) => {
    const found = findByLogin(organisation, loginName)
    if (!found) throw new Error(`Nobody is called ${loginName}.`)
    return found
  }
  const socketsOf = (loginName: string) => sockets.of(person(loginName).user.id)
  /** Finds a group by name or id. */
  const teamOf = (name: string) =>
    organisation.teams.get(name) ?? [...organisation.teams.values()].find(({ group }) => group.name === name)
  /** Finds a chat by the login name of a user, or by a group's name or id. */
  const chatOf = (name: string): Pick<Message, 'chatId' | 'chatType'> => {
    const team = teamOf(name)
    return team ? { chatId: team.group.id, chatType: 'group' } : { chatId: person(name).user.id, chatType: 'friend' }
  }
  const membersOf = (loginName?: string) =>
    [...rooms.members].filter(({ ticket }) => !loginName || ticket.userId === person(loginName).user.id)
  const say = (from: string, to: string, text: string, more: Partial<Message> = {}) => {
    const message = { id: newId(), fromId: '', messageType: 'text', content: text, ...chatOf(to), ...more }
    post.take(person(from), message)
    return message.id
  }

  return {
    /** Signs a user in without the form and returns the token. */
    signIn: (loginName: string, device = {}) => signIns.add(person(loginName), device).token,
    captcha: (uuid?: string) => captchas.read(uuid),
    scan: (loginName: string, qrcodeId?: string) => qrCodes.scan(person(loginName), qrcodeId),
    confirm: (qrcodeId?: string) => qrCodes.confirm(qrcodeId),
    cancel: (qrcodeId?: string) => qrCodes.cancel(qrcodeId),
    expire: (qrcodeId?: string) => qrCodes.expire(qrcodeId),
    devices: (loginName: string) =>
      signIns.of(person(loginName)).map(({ deviceId, clientName }) => ({ deviceId, clientName })),
    kick: (loginName: string, deviceId: string) => kick(practice, person(loginName), deviceId),

    /** Applies a fault to the next responses to a call, such as "GET /tiq/server/friends". */
    answer: (call: string, fault: AnswerFault, times = 1) =>
      faults.answers.add(call, { ...fault, released: fault.hold && faults.holds.untilReleased(call) }, times),
    /** Continues the calls that `answer` holds under this name, or all. Later calls are not held either. */
    release: (call?: string) => (call ? faults.holds.release(call) : faults.holds.clear()),
    /** Applies a fault to the next echoes to a user. */
    echo: (loginName: string, fault: EchoFault, times = 1) => faults.echoes.add(loginName, fault, times),
    refuseFrame: (loginName: string, errorCode: string, frame = 'message', times = 1) =>
      faults.frames.add(`${loginName} ${frame}`, errorCode, times),
    behave: () => {
      for (const kind of Object.values(faults)) kind.clear()
      socketMode.sockets = 'open'
      sockets.resends = true
      rooms.state = 'open'
    },

    /** Closes the user's WebSockets with a reason, or cuts the connections if there is none. */
    drop: (loginName: string, reason?: string) => {
      for (const { socket } of socketsOf(loginName)) reason ? socket.close(1000, reason) : socket.terminate()
    },
    /** Keeps the WebSockets open but ignores them in both directions. */
    silence: (loginName: string) => {
      for (const connection of socketsOf(loginName)) connection.silent = true
    },
    /** What happens to new WebSockets for the given time. */
    newSockets: (state: SocketMode['sockets'], time = Number.POSITIVE_INFINITY) => {
      Object.assign(socketMode, { sockets: state, until: Date.now() + time })
    },
    /** Sets whether clients that reconnect receive the messages they missed. */
    resend: (isOn: boolean) => {
      sockets.resends = isOn
    },
    leave: async (time?: number) => {
      await leave()
      if (time) setTimeout(() => comeBack().catch(console.error), time)
    },
    comeBack,

    say,
    /** Sends a mail. The content is HTML. */
    mail: (from: string, to: string | string[], subject: string, content = subject) => {
      const receiverIds = [to].flat().map((loginName) => person(loginName).user.id)
      sendMail(practice, person(from), { subject, content, receiverIds })
    },
    /** Sends any frame to every device of a user. */
    push: (loginName: string, code: string, message: object = {}) =>
      sockets.push([person(loginName).user.id], code, message),
    /** Sends a file with this text, or with this number of bytes. Returns its address. */
    share: (from: string, to: string, fileName: string, content: string | number = fileName) => {
      const body = typeof content === 'string' ? Buffer.from(content) : Buffer.alloc(content, fileName)
      const url = files.store(`${newId()}${extname(fileName)}`, body)
      const extend = { url, fileName, fileExt: extname(fileName).slice(1), fileSize: body.length, uploaded: true }
      say(from, to, '', { messageType: 'file', extend })
      return url
    },
    /** Sends many messages to a user from the other members of the groups they share. */
    flood: async (loginName: string, count: number, { every = 0, chats = 1 }: Flood = {}) => {
      const { user } = person(loginName)
      const teams = [...organisation.teams.values()].filter(({ members }) => members.has(user.id)).slice(-chats)
      const senders = teams.map((team) => speaker(practice, team, user.id))
      const start = Date.now()
      for (let number = 1; number <= count; number++) {
        const late = start + number * every - Date.now()
        if (late > 0) await pause(late)
        const team = teams[number % teams.length]
        const sender = senders[number % teams.length]
        if (team && sender) say(sender, team.group.id, `消息 ${number}`)
      }
    },
    /** Adds new groups with the user and shows them in the chat list. Returns their ids. */
    addChats: (loginName: string, count: number) => {
      const me = person(loginName)
      const others = [...organisation.people.keys()].filter((id) => id !== me.user.id)
      return Array.from({ length: count }, (_, place) => {
        const number = place + 1
        const id = newId()
        const master = others[number % others.length] ?? ''
        const rules = { openInvite: '1', inviteCheck: '0', prohibition: '0', prohibitFriend: '0' } as const
        const group = { ...rules, id, name: `项目 ${number}`, avatar: '', announcement: '', master }
        organisation.teams.set(id, {
          group,
          members: new Set([me.user.id, master]),
          muted: new Set(),
          nicknames: new Map(),
        })
        me.chats.push({ id, name: group.name, avatar: '', type: 'group' })
        return id
      })
    },
    /** Adds new users, on request as friends of a user or as members of a group. */
    addPeople: (count: number, { deptId = '', friendOf = '', group = '' } = {}) => {
      for (let number = 1; number <= count; number++) {
        const one = newPerson({ loginName: `new${number}`, name: `同事 ${number}`, deptId }, password)
        organisation.people.set(one.user.id, one)
        if (friendOf) befriend(one, person(friendOf))
        teamOf(group)?.members.add(one.user.id)
      }
    },
    /** Adds new departments, six per parent. */
    addDepartments: (count: number) => {
      const nodes = [...organisation.departments]
      for (let number = 1; number <= count; number++) {
        const parent = nodes[Math.floor((number - 1) / 6)]
        const node = { id: newId(), label: `部门 ${number}`, children: [] }
        parent?.children?.push(node)
        nodes.push(node)
      }
    },
    /** Returns the login names of everyone in a media room. */
    inRooms: () => membersOf().map(({ ticket }) => organisation.people.get(ticket.userId)?.user.loginName),
    /** Removes a user from the media room, or cuts the connection: then the client reconnects. */
    leaveRoom: (loginName: string, how: 'end' | 'cut') => {
      for (const member of membersOf(loginName)) member[how]()
    },
    /** Sets whether the media server responds. When it is gone, everyone in a room loses the connection. */
    mediaServer: (state: MediaRooms['state']) => {
      rooms.state = state
      if (state === 'gone') for (const member of membersOf()) member.cut()
    },

    /** Sets whether meetings can be recorded. */
    recorder: (state: Organisation['recorder']) => {
      organisation.recorder = state
    },

    /** Returns the calls and frames whose name contains this text: "POST /tiq/server/chat", "emma read". */
    heard: (part?: string) => practice.journal.read(part),
    configure: (change: Partial<SysConfig>) => void Object.assign(organisation.config, change),
    /** Grants or withdraws a permission such as "tiq:plugin:oauth2". */
    permit: (loginName: string, permission: string, isGranted = true) => {
      const { permissions } = person(loginName)
      const others = permissions.filter((known) => known !== permission)
      permissions.splice(0, permissions.length, ...others, ...(isGranted ? [permission] : []))
    },
    /** Changes the limits of the cloud disks. A client reads them once per session. */
    limitDisks: (change: Partial<CloudDiskConfig>) => void Object.assign(practice.disks.config, change),
    /** Changes a user's settings as an administrator does, including locks. */
    adjust: (loginName: string, change: Partial<Setting>) => changeSetting(person(loginName), change),
  }
}

/** Returns another member who may write in the group: the owner if possible. */
function speaker({ organisation }: Practice, { group, members }: Team, listener: string) {
  const id = group.master === listener ? [...members].find((member) => member !== listener) : group.master
  return organisation.people.get(id ?? '')?.user.loginName
}
