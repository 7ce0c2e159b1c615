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
  /** Over so many of the user's groups. */
  chats?: number
}

/** What a developer or a test can make the server do; people are named by their login name. */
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
  /** By name or id. */
  const teamOf = (name: string) =>
    organisation.teams.get(name) ?? [...organisation.teams.values()].find(({ group }) => group.name === name)
  /** A person by login name, or a group. */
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
    /** Signs a user in without the form; the answer is the token. */
    signIn: (loginName: string, device = {}) => signIns.add(person(loginName), device).token,
    captcha: (uuid?: string) => captchas.read(uuid),
    scan: (loginName: string, qrcodeId?: string) => qrCodes.scan(person(loginName), qrcodeId),
    confirm: (qrcodeId?: string) => qrCodes.confirm(qrcodeId),
    cancel: (qrcodeId?: string) => qrCodes.cancel(qrcodeId),
    expire: (qrcodeId?: string) => qrCodes.expire(qrcodeId),
    devices: (loginName: string) =>
      signIns.of(person(loginName)).map(({ deviceId, clientName }) => ({ deviceId, clientName })),
    kick: (loginName: string, deviceId: string) => kick(practice, person(loginName), deviceId),

    /** The next answers to a call, such as "GET /tiq/server/friends", go wrong. */
    answer: (call: string, fault: AnswerFault, times = 1) =>
      faults.answers.add(call, { ...fault, released: fault.hold && faults.holds.untilReleased(call) }, times),
    /** Lets the calls go on that `answer` holds under this name, or all; those that still come are not held either. */
    release: (call?: string) => (call ? faults.holds.release(call) : faults.holds.clear()),
    /** The next echoes to a user go wrong. */
    echo: (loginName: string, fault: EchoFault, times = 1) => faults.echoes.add(loginName, fault, times),
    refuseFrame: (loginName: string, errorCode: string, frame = 'message', times = 1) =>
      faults.frames.add(`${loginName} ${frame}`, errorCode, times),
    behave: () => {
      for (const kind of Object.values(faults)) kind.clear()
      socketMode.sockets = 'open'
      sockets.resends = true
      rooms.state = 'open'
    },

    /** With a reason the server says goodbye, without one the link is cut. */
    drop: (loginName: string, reason?: string) => {
      for (const { socket } of socketsOf(loginName)) reason ? socket.close(1000, reason) : socket.terminate()
    },
    /** The sockets stay open and nothing passes any more, either way. */
    silence: (loginName: string) => {
      for (const connection of socketsOf(loginName)) connection.silent = true
    },
    /** What new sockets meet for some time. */
    newSockets: (state: SocketMode['sockets'], time = Number.POSITIVE_INFINITY) => {
      Object.assign(socketMode, { sockets: state, until: Date.now() + time })
    },
    /** Whether clients that come back get what they have missed. */
    resend: (isOn: boolean) => {
      sockets.resends = isOn
    },
    leave: async (time?: number) => {
      await leave()
      if (time) setTimeout(() => comeBack().catch(console.error), time)
    },
    comeBack,

    say,
    /** A mail; its content is HTML. */
    mail: (from: string, to: string | string[], subject: string, content = subject) => {
      const receiverIds = [to].flat().map((loginName) => person(loginName).user.id)
      sendMail(practice, person(from), { subject, content, receiverIds })
    },
    /** Any frame, to every device of a user. */
    push: (loginName: string, code: string, message: object = {}) =>
      sockets.push([person(loginName).user.id], code, message),
    /** Sends a file: this text, or so many bytes. Every file has an address of its own, which is the answer. */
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
    /** Puts a user into so many new groups and lists their chats. Tells their ids. */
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
    /** So many new people; with a login name, as friends of that user, and with the name of a group as its members. */
    addPeople: (count: number, { deptId = '', friendOf = '', group = '' } = {}) => {
      for (let number = 1; number <= count; number++) {
        const one = newPerson({ loginName: `new${number}`, name: `同事 ${number}`, deptId }, password)
        organisation.people.set(one.user.id, one)
        if (friendOf) befriend(one, person(friendOf))
        teamOf(group)?.members.add(one.user.id)
      }
    },
    /** So many new departments, six to a parent. */
    addDepartments: (count: number) => {
      const nodes = [...organisation.departments]
      for (let number = 1; number <= count; number++) {
        const parent = nodes[Math.floor((number - 1) / 6)]
        const node = { id: newId(), label: `部门 ${number}`, children: [] }
        parent?.children?.push(node)
        nodes.push(node)
      }
    },
    /** Login names of all who are in a media room. */
    inRooms: () => membersOf().map(({ ticket }) => organisation.people.get(ticket.userId)?.user.loginName),
    /** A user's media room closes for them, or its link breaks: then the client comes back by itself. */
    leaveRoom: (loginName: string, how: 'end' | 'cut') => {
      for (const member of membersOf(loginName)) member[how]()
    },
    /** What clients meet at the media rooms. One that is gone has lost all who were there. */
    mediaServer: (state: MediaRooms['state']) => {
      rooms.state = state
      if (state === 'gone') for (const member of membersOf()) member.cut()
    },

    /** Whether the server records meetings. */
    recorder: (state: Organisation['recorder']) => {
      organisation.recorder = state
    },

    /** Calls and frames of the clients, by a part of their name: "POST /tiq/server/chat", "emma read". */
    heard: (part?: string) => practice.journal.read(part),
    configure: (change: Partial<SysConfig>) => void Object.assign(organisation.config, change),
    /** Gives a right, such as "tiq:plugin:oauth2", or takes it away. */
    permit: (loginName: string, permission: string, isGranted = true) => {
      const { permissions } = person(loginName)
      const others = permissions.filter((known) => known !== permission)
      permissions.splice(0, permissions.length, ...others, ...(isGranted ? [permission] : []))
    },
    /** Whether, how much and what the disks take in; a client asks once in a sign-in. */
    limitDisks: (change: Partial<CloudDiskConfig>) => void Object.assign(practice.disks.config, change),
    /** Changes a person's settings as an administrator does, locks included. */
    adjust: (loginName: string, change: Partial<Setting>) => changeSetting(person(loginName), change),
  }
}

/** Somebody else in the group who may speak: its owner, or any member. */
function speaker({ organisation }: Practice, { group, members }: Team, listener: string) {
  const id = group.master === listener ? [...members].find((member) => member !== listener) : group.master
  return organisation.people.get(id ?? '')?.user.loginName
}
