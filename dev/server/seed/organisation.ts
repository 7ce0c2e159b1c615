/*
 * Assembles the demo organisation in memory. People come first, then groups, meetings and
 * messages, because each later step resolves login names and group keys through idOf. Messages of
 * all conversations are sorted by time before they are filed into inboxes, and the chat lists are
 * then built from those inboxes. Older files are added to the message store alone.
 */
import type { Message } from '../../../ui/types'
import { landscape } from '../media/landscape'
import type { Files } from '../state/files'
import {
  befriend,
  chatIdFor,
  conversationOf,
  dateText,
  holdsFile,
  newId,
  newPerson,
  type Organisation,
  type Person,
} from '../state/organisation'
import { collects } from './collects'
import { type Line, pinned, quiet, type SeedConversation, seedConversations } from './conversations'
import { groups } from './groups'
import { seedMeetings } from './meetings'
import { oldFiles } from './oldFiles'
import { departments, friendRequests, newcomers, password, staff } from './people'
import { requestHistory } from './requestHistory'

/** Number of older chat files of 李雷. */
const LISTED_FILES = 250

/** Creates the organisation with users, groups and messages. */
export function seed(files: Files): Organisation {
  // The departments are cloned so that changes at runtime don't reach the imported constant.
  const organisation: Organisation = {
    people: new Map(),
    teams: new Map(),
    departments: structuredClone(departments),
    friendRequests: [],
    friendLogs: [],
    invites: [],
    messages: new Map(),
    conversations: new Map(),
    meetings: new Map(),
    recorder: 'on',
    config: {
      appName: 'T-IQ PRO',
      serverVersion: '5.0.7',
      uploadType: 'jpg,jpeg,png,gif,bmp,webp,mp4,webm,pdf,doc,docx,xls,xlsx,ppt,pptx,txt,md,csv,zip',
      uploadSize: 100 * 1024 * 1024,
      showMcp: true,
      passwordRegex: '^(?=.*[a-z])(?=.*[A-Z])(?=.*\\d)[a-zA-Z\\d]{8,}$',
      passwordRegexDesc: '至少8位字母和数字，含大小写 / 8 or more letters and digits, both cases',
    },
  }
  const people = fillPeople(organisation, files)
  // groupIds is declared on the next line, yet fillGroups already calls this function. That works
  // as long as the groups name known people: an unknown login name would reach groupIds before it
  // is set and throw. Afterwards an unknown key gives ''.
  const idOf = (key: string) => people.get(key)?.user.id ?? groupIds.get(key) ?? ''
  const groupIds = fillGroups(organisation, files, idOf)
  organisation.meetings = seedMeetings(files, idOf)
  const messages = seedConversations(files).flatMap(({ in: chat, lines }) => write(chat, lines, idOf))
  // Filing needs ascending time across conversations: inboxes are appended to, and a sender's read
  // mark is overwritten by each later message.
  for (const message of messages.toSorted((one, other) => (one.timestamp ?? 0) - (other.timestamp ?? 0)))
    file(organisation, message)
  // These messages are only in the file list, not in a conversation.
  const old = oldFiles(files, LISTED_FILES - messages.filter(holdsFile).length)
  // The older files top the list up to 250: if the conversations hold 30 files, 220 are added.
  for (const message of old.flatMap((talk) => write(talk.in, talk.lines, idOf)))
    organisation.messages.set(message.id, message)
  // Has to follow the filing, since it reads the inboxes.
  for (const [loginName, person] of people) listChats(organisation, person, loginName, idOf)
  const readerId = idOf('lilei')
  organisation.people
    .get(readerId)
    ?.collects.push(...collects({ readerId, messages, leftGroupId: idOf('photos'), memberId: idOf('sofia') }))
  return organisation
}

type IdOf = (key: string) => string

/**
 * Returns the people by login name, while the organisation itself keeps them by id.
 */
function fillPeople({ people, friendRequests: requests, friendLogs }: Organisation, files: Files) {
  const byLogin = new Map<string, Person>()
  for (const [place, { picture, about, ...user }] of staff.entries()) {
    const avatar = picture ? files.store(`avatar-${place}.png`, () => landscape(128, 128, place)) : ''
    const person = newPerson({ ...user, avatar }, password)
    people.set(person.user.id, person)
    // The person joins byLogin only after this line, so nobody befriends themselves and a pair is
    // handled once. A newcomer skips the loop but can still be befriended by someone later in
    // staff, so newcomers belong at the end.
    if (!newcomers.includes(user.loginName)) for (const friend of byLogin.values()) befriend(person, friend)
    byLogin.set(user.loginName, person)
  }
  const lilei = byLogin.get('lilei')
  lilei?.permissions.push('tiq:server:log', 'tiq:plugin:system', 'tiq:plugin:oauth2')
  lilei?.remarks.set(byLogin.get('emma')?.user.id ?? '', 'Emma（设计）')
  Object.assign(byLogin.get('wangfang')?.setting ?? {}, { canSendMessage: '0' })
  for (const { from, to, message } of friendRequests) {
    const [userId = '', friendId = ''] = [byLogin.get(from)?.user.id, byLogin.get(to)?.user.id]
    const entry = { userId, friendId, message, createTime: dateText(Date.now() - 86_400_000) }
    // The log entry refers to the request by this id, so both must share it.
    const relationId = newId()
    requests.push({ ...entry, id: relationId, state: '0' })
    friendLogs.push({
      ...entry,
      id: newId(),
      relationId,
      operatorId: userId,
      action: 'APPLY',
      resultCode: 'WAIT_CHECK',
    })
  }
  const colleagues = [...byLogin.values()].filter((person) => person !== lilei).map(({ user }) => user.id)
  friendLogs.push(...requestHistory(lilei?.user.id ?? '', colleagues))
  return byLogin
}

function fillGroups({ teams, invites }: Organisation, files: Files, idOf: IdOf) {
  const ids = new Map<string, string>()
  // The default members are the staff who have a department.
  const everybody = staff.filter(({ deptId }) => deptId).map(({ loginName }) => loginName)
  for (const [place, entry] of groups.entries()) {
    const {
      key,
      owner,
      members = everybody,
      picture,
      muted = [],
      nicknames = {},
      invites: asked = [],
      ...group
    } = entry
    // Built from the position rather than newId, so a group keeps its id after a restart: the
    // first ends in 10.
    const id = `18500000000000000${10 + place}`
    ids.set(key, id)
    // The entry's own fields come after the defaults and override them; master comes last, so it
    // is always the owner's id. The set removes the owner if the members name them again.
    teams.set(id, {
      group: {
        id,
        // The server may also send a picture's address as a path.
        avatar: picture
          ? new URL(files.store(`group-${place}.png`, () => landscape(128, 128, place + 2))).pathname
          : '',
        openInvite: '1',
        inviteCheck: '0',
        prohibition: '0',
        prohibitFriend: '0',
        announcement: '',
        ...group,
        master: idOf(owner),
      },
      members: new Set([owner, ...members].map(idOf)),
      muted: new Set(muted.map(idOf)),
      nicknames: new Map(Object.entries(nicknames).map(([loginName, name]) => [idOf(loginName), name])),
    })
    for (const { from, user } of asked)
      invites.push({ id: newId(), groupId: id, fromId: idOf(from), userId: idOf(user), createTime: dateText() })
  }
  return ids
}

/**
 * A group has one id for everybody, but a private chat is named after the other person: for
 * ['lilei', 'emma'] the reader lilei gets Emma's id and emma gets Li Lei's.
 */
const chatIdOf = (talk: SeedConversation['in'], reader: string, idOf: IdOf) =>
  idOf(typeof talk === 'string' ? talk : talk[0] === reader ? talk[1] : talk[0])

/** Creates the messages of a conversation. Quotes and forwards contain copies of earlier ones. */
function write(talk: SeedConversation['in'], lines: Line[], idOf: IdOf) {
  const written: Message[] = []
  for (const { from, ago, says, at, quotes, bundles } of lines) {
    // quotes counts back from the end, so 1 means the message just before, and bundles 3 takes the
    // last three. Both reach only lines written earlier in the same conversation.
    const extend = {
      ...(at && (at === 'all' ? { atAll: true } : { atUserIds: at.map(idOf) })),
      ...(quotes && { quoteMessage: written.at(-quotes) }),
      ...(bundles && { messageList: written.slice(-bundles) }),
    }
    // A string becomes a text, or a forward if it bundles messages. Ready-made contents bring
    // their own extend, so at, quotes and bundles take effect on strings only.
    written.push({
      ...(typeof says === 'string' ? { messageType: bundles ? 'forward' : 'text', content: says, extend } : says),
      id: newId(),
      chatId: chatIdOf(talk, from, idOf),
      fromId: idOf(from),
      chatType: typeof talk === 'string' ? 'group' : 'friend',
      timestamp: Math.round(Date.now() - ago * 60_000),
    })
  }
  return written
}

/** Stores a message in its conversation and marks earlier ones as read for its sender. */
function file({ messages, conversations, teams, people }: Organisation, message: Message) {
  const key = conversationOf(message)
  const ids = conversations.get(key) ?? []
  conversations.set(key, ids)
  ids.push(message.id)
  messages.set(message.id, message)
  // A chatId that is no group means a private chat, whose two people both get the message.
  const readers = teams.get(message.chatId)?.members ?? [message.chatId, message.fromId]
  for (const id of readers) people.get(id)?.inbox.push(message.id)
  // Sending counts as having read the chat up to that moment.
  people.get(message.fromId)?.reads.set(message.chatId, message.timestamp ?? 0)
}

function listChats(organisation: Organisation, me: Person, loginName: string, idOf: IdOf) {
  // The pinned and quiet lists use the same notation as conversations, so they are resolved from
  // this person's side. Someone without a list gets false.
  const has = (chats: SeedConversation['in'][] | undefined, id: string) =>
    chats?.some((talk) => chatIdOf(talk, loginName, idOf) === id) === true
  // Newest first, so a chat is added at its latest message and the list ends up in order of last
  // activity.
  const latestFirst = me.inbox.toReversed().flatMap((id) => organisation.messages.get(id) ?? [])
  for (const message of latestFirst) {
    const id = chatIdFor(me.user.id, message)
    // Older messages of a chat already listed are skipped.
    if (me.chats.some((chat) => chat.id === id)) continue
    me.chats.push({ id, name: '', avatar: '', type: message.chatType, top: has(pinned[loginName], id) })
    if (has(quiet[loginName], id)) me.quietChats.add(id)
    // Messages older than a day are read.
    me.reads.set(id, Math.max(me.reads.get(id) ?? 0, Date.now() - 86_400_000))
  }
}
