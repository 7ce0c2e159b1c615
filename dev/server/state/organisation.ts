import type { Meeting, MeetingMessage, MeetingRecord } from '../../../ui/plugins/meeting/types'
import type {
  Chat,
  Collect,
  Dept,
  Friend,
  FriendRequestLog,
  Group,
  GroupInvite,
  Message,
  Setting,
  SysConfig,
  User,
} from '../../../ui/types'
import { Refusal } from '../texts'

export interface Person {
  user: User & { loginName: string }
  password: string
  setting: Setting
  permissions: string[]
  friends: Set<string>
  remarks: Map<string, string>
  /** In display order. Pinned chats are marked, not sorted. */
  chats: Chat[]
  /** The time up to which a chat was read, by chat id. */
  reads: Map<string, number>
  quietChats: Set<string>
  /** Favourites, newest first. */
  collects: Collect[]
  /** Messages whose files the user removed from the file list. */
  unlistedFiles: Set<string>
  /** Ids of all chat messages to this user since the server started, in order of delivery. */
  inbox: string[]
  /** For each installation, the next message in the inbox and the token that it connected with. */
  installations: Map<string, { token: string; next: number }>
}

export interface Team {
  group: Group & { master: string }
  members: Set<string>
  muted: Set<string>
  nicknames: Map<string, string>
}

/** A meeting with its messages and recordings. */
export interface MeetingFile {
  meeting: Meeting
  talk: MeetingMessage[]
  records: MeetingRecord[]
  /** Running recordings, by the job id that stops them. */
  recordings: Map<string, MeetingRecord>
}

export interface Organisation {
  people: Map<string, Person>
  teams: Map<string, Team>
  departments: Dept[]
  friendRequests: Friend[]
  friendLogs: FriendRequestLog[]
  invites: GroupInvite[]
  messages: Map<string, Message>
  /** Message ids in order of arrival, by conversation. */
  conversations: Map<string, string[]>
  meetings: Map<string, MeetingFile>
  /** Whether meetings can be recorded. */
  recorder: 'on' | 'off'
  config: SysConfig
}

const firstMoment = 1288834974657n
let lastId = 0n

/** Ids exceed 2^53 like real ones, so that a client that parses them as numbers fails here too. */
export function newId() {
  const id = ((BigInt(Date.now()) - firstMoment) << 22n) | (1n << 17n)
  lastId = id > lastId ? id : lastId + 1n
  return String(lastId)
}

export function newPerson(user: Partial<User> & { loginName: string }, password: string): Person {
  const id = user.id ?? newId()
  return {
    user: {
      name: user.loginName,
      avatar: '',
      sex: '0',
      mobile: '',
      email: '',
      deptId: '',
      canAddFriend: '1',
      ...user,
      id,
    },
    password,
    setting: {
      userId: id,
      canAddFriend: '1',
      addFriendValidate: '1',
      canSendMessage: '1',
      canSoundRemind: '1',
      canVoiceRemind: '1',
      showMobile: '1',
      showEmail: '1',
    },
    permissions: [],
    friends: new Set(),
    remarks: new Map(),
    chats: [],
    reads: new Map(),
    quietChats: new Set(),
    collects: [],
    unlistedFiles: new Set(),
    inbox: [],
    installations: new Map(),
  }
}

export function findPerson(organisation: Organisation, id: string) {
  const person = organisation.people.get(id)
  if (!person) throw new Refusal('NOT_FOUND')
  return person
}

export const findByLogin = (organisation: Organisation, loginName: string) =>
  [...organisation.people.values()].find((person) => person.user.loginName === loginName)

/** Returns a group if the user is a member. */
export function findTeam(organisation: Organisation, id: string, memberId: string) {
  const team = organisation.teams.get(id)
  if (!team) throw new Refusal('GROUP_NOT_FOUND')
  if (!team.members.has(memberId)) throw new Refusal('GROUP_MEMBER_NOT_FOUND')
  return team
}

export function befriend(one: Person, other: Person) {
  one.friends.add(other.user.id)
  other.friends.add(one.user.id)
}

export const holdsFile = ({ messageType, extend }: Message) =>
  ['file', 'image', 'video'].includes(messageType) && extend?.url !== undefined && extend.uploaded !== false

export const conversationOf = (message: Pick<Message, 'chatType' | 'chatId' | 'fromId'>) =>
  message.chatType === 'group' ? `group ${message.chatId}` : [message.chatId, message.fromId].sort().join(' ')

/** Returns the id of the chat in which this user sees the message. */
export const chatIdFor = (personId: string, message: Message) =>
  message.chatType === 'group' || message.fromId === personId ? message.chatId : message.fromId

/** "2026-03-02 09:30:00" in local time. */
export const dateText = (at = Date.now()) => new Date(at).toLocaleString('sv-SE')
