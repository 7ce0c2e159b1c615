/*
 * Takes chat messages from a sender through checks and storage to delivery. The sender gets an
 * echo first and then the readers get the message, unless its file is still being uploaded: in
 * that case the readers wait until the address of the file is reported as arrived. Sockets receive
 * only message ids, while the messages themselves stay in the shared organisation state. Recalls
 * and read times work on that same state.
 */
import type { Chat, Message, ReadReceipt } from '../../../ui/types'
import { Refusal } from '../texts'
import type { createFaults } from './faults'
import type { Files } from './files'
import { conversationOf, type Organisation, type Person } from './organisation'
import type { Sockets } from './sockets'

/**
 * In milliseconds, so a message can be recalled for two minutes.
 */
const recallTime = 120_000
const longestText = 5000

/** Stores chat messages and delivers them. */
export class Post {
  /** Ids of messages whose file has not been uploaded yet, by its address. */
  private waiting = new Map<string, string>()

  constructor(
    private organisation: Organisation,
    private sockets: Sockets,
    private files: Files,
    private faults: ReturnType<typeof createFaults>,
  ) {}

  /** Stores a message once, even if it is sent again. Every time, all devices of the sender receive the echo. */
  accept(me: Person, sent: Message) {
    const known = this.organisation.messages.get(sent.id)
    // A repeated id is answered with the echo of the stored message and its new content is
    // ignored. An id that belongs to another sender is refused.
    if (known) {
      if (known.fromId !== me.user.id) throw new Refusal('PARAM_INVALID')
      return this.echo(me, known)
    }
    this.check(me, sent)
    this.take(me, sent)
  }

  /** Stores and delivers a message without checking it. */
  take(me: Person, sent: Message) {
    const message = this.store(me, sent)
    const url = message.extend?.uploaded === false ? message.extend.url : undefined
    // Registered under the address, which is all that bodyArrived is given to find the message
    // again.
    if (url) this.waiting.set(url, message.id)
    this.echo(me, message)
    if (!url) this.handOut(message)
  }

  private store(me: Person, { id, chatId, chatType, messageType, content, extend }: Message) {
    const key = conversationOf({ chatType, chatId, fromId: me.user.id })
    const ids = this.organisation.conversations.get(key) ?? []
    const last = this.organisation.messages.get(ids.at(-1) ?? '')?.timestamp ?? 0
    // The file may arrive before its message. bodyArrived found nothing waiting then and will not
    // run again for it, so the message is stored as uploaded and handed out at once.
    const arrived = extend?.url !== undefined && this.files.find(extend.url.split('/').at(-1) ?? '') !== undefined
    // If the last message has time 1000 and the clock still shows 1000, this one gets 1001.
    const message: Message = {
      id,
      chatId,
      fromId: me.user.id,
      chatType,
      messageType,
      content,
      // Strictly increasing, so that every client sorts a conversation alike.
      timestamp: Math.max(Date.now(), last + 1),
      extend: extend?.uploaded === false && arrived ? { ...extend, uploaded: true } : extend,
    }
    this.organisation.messages.set(id, message)
    // The map holds the same array that the id is pushed to, so this also registers a conversation
    // that starts with this message.
    this.organisation.conversations.set(key, ids)
    ids.push(id)
    return message
  }

  private echo(me: Person, { id }: Message) {
    const fault = this.faults.echoes.take(me.user.loginName)
    if (fault?.lose) return
    const send = () => this.sockets.deliver(me.user.id, id)
    if (fault?.delay) setTimeout(send, fault.delay)
    else send()
    // Combined with a delay, this second echo goes out at once and the delayed one follows.
    if (fault?.twice) send()
  }

  /**
   * Leaves out the sender, who gets the echo instead. A chat with oneself therefore has no
   * readers, and an unknown group has none either.
   */
  private readers({ chatType, chatId, fromId }: Message) {
    const readers = chatType === 'group' ? (this.organisation.teams.get(chatId)?.members ?? []) : [chatId]
    return [...readers].filter((id) => id !== fromId)
  }

  private handOut(message: Message) {
    for (const id of this.readers(message)) this.sockets.deliver(id, message.id)
  }

  /** Delivers the message of an uploaded file. Its sender already has the echo. */
  bodyArrived(url: string) {
    const message = this.organisation.messages.get(this.waiting.get(url) ?? '')
    this.waiting.delete(url)
    if (!message) return
    // Replaces the stored message with a new object instead of changing it. It is stored before
    // delivery, which passes only the id.
    const complete = { ...message, extend: { ...message.extend, uploaded: true } }
    this.organisation.messages.set(message.id, complete)
    this.handOut(complete)
  }

  private check(me: Person, { id, chatId, chatType, messageType, content = '', extend }: Message) {
    if (!/^\d+$/.test(id) || !messageType || content.length > longestText) throw new Refusal('PARAM_INVALID')
    if (messageType === 'text' && !content.trim()) throw new Refusal('PARAM_INVALID')
    // Applies whether the flag is true or false. Messages without it skip the address and file
    // name checks.
    if (extend?.uploaded !== undefined) {
      if (!/^https?:\/\//.test(extend.url ?? '')) throw new Refusal('URL_INVALID')
      if (!extend.fileName || /[\\/\0]/.test(extend.fileName)) throw new Refusal('FILE_NAME_INVALID')
    }
    if (chatType === 'group') this.checkGroup(me, chatId, extend?.atAll === true)
    else this.checkFriend(me, chatId)
  }

  private checkGroup(me: Person, chatId: string, atAll: boolean) {
    const team = this.organisation.teams.get(chatId)
    if (!team) throw new Refusal('GROUP_NOT_FOUND')
    if (!team.members.has(me.user.id)) throw new Refusal('NOT_GROUP_MEMBER')
    const owner = team.group.master === me.user.id
    // The group's master may write even when the whole group or the master is muted.
    if (!owner && (team.group.prohibition === '1' || team.muted.has(me.user.id))) throw new Refusal('GROUP_MUTED')
    if (atAll && !owner) throw new Refusal('AT_ALL_OWNER_ONLY')
  }

  private checkFriend(me: Person, chatId: string) {
    const peer = this.organisation.people.get(chatId)
    if (!peer) throw new Refusal('TARGET_NOT_FOUND')
    // What counts is the receiver's friend list, not the sender's. Strangers are refused only if
    // the receiver has turned their messages off, and writing to oneself is allowed.
    if (peer !== me && !peer.friends.has(me.user.id) && peer.setting.canSendMessage === '0')
      throw new Refusal('STRANGER_NOT_ALLOWED')
  }

  recall(me: Person, { id }: Message) {
    const message = this.organisation.messages.get(id)
    if (!message || message.fromId !== me.user.id) throw new Refusal('PARAM_INVALID')
    // A message without a timestamp counts as sent at 0 and is too old.
    if (Date.now() - (message.timestamp ?? 0) > recallTime) throw new Refusal('RECALL_EXPIRED')
    // The message keeps its id, time and place in the conversation, but loses its content and
    // file.
    this.organisation.messages.set(id, { ...message, messageType: 'back', content: '', extend: undefined })
    for (const reader of [me.user.id, ...this.readers(message)]) this.sockets.deliver(reader, id)
  }

  read(me: Person, { chatId, chatType }: Pick<ReadReceipt, 'chatId' | 'chatType'>) {
    const fromId = me.user.id
    const last = this.organisation.conversations.get(conversationOf({ chatType, chatId, fromId }))?.at(-1) ?? ''
    // Stored times can run ahead of the clock, because each is at least one more than the last.
    // Taking the larger value makes sure that the newest message counts as read.
    const timestamp = Math.max(Date.now(), this.organisation.messages.get(last)?.timestamp ?? 0)
    me.reads.set(chatId, timestamp)
    // Only the other side of a friend chat is told; in a group the time is just stored.
    if (chatType === 'friend') this.sockets.push([chatId], 'read', { chatId, fromId, chatType, timestamp })
  }

  /** Returns the latest messages of a chat as this user sees them, oldest first. */
  history(me: Person, { id: chatId, type: chatType }: Pick<Chat, 'id' | 'type'>, count = Number.POSITIVE_INFINITY) {
    if (chatType === 'group' && !this.organisation.teams.get(chatId)?.members.has(me.user.id))
      throw new Refusal('NOT_GROUP_MEMBER')
    const ids = this.organisation.conversations.get(conversationOf({ chatType, chatId, fromId: me.user.id })) ?? []
    // The default count makes the slice start at the beginning and return everything.
    return ids.slice(-count).flatMap((id) => {
      const message = this.organisation.messages.get(id)
      // A message from a friend is stored with the reader's own id as its chat id. It is replaced
      // with the id of the chat being read, so that both directions appear in one chat.
      return message ? [{ ...message, chatId }] : []
    })
  }
}
