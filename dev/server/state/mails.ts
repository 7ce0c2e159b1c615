/*
 * Stores mails in one list for all users, with a separate copy for the sender and for each
 * recipient. Reading, trashing and deleting therefore affect one owner's copy and leave the others
 * as they are. New copies go to the front of the list, and each lookup filters by owner first. A
 * mail is deleted in two steps: it is moved to the trash, and only from there can it be removed.
 */
import type { Mail, MailAttachment, MailBox } from '../../../ui/plugins/tiqmail/types'
import { cutPage } from '../cutPage'
import { Refusal } from '../texts'
import { dateText, findPerson, newId, type Organisation, type Person } from './organisation'

/** A user's copy of a mail. Each copy has its own id. */
interface Copy {
  owner: string
  box: MailBox
  isInTrash: boolean
  mail: Mail
}

/** A mail as its sender writes it. */
export interface Letter {
  /** The id of its draft. */
  id?: string
  subject: string
  content: string
  receiverIds: string[]
  copyIds?: string[]
  attachments?: MailAttachment[]
}

const flag = (value: unknown) => (value ? '1' : '0')

/** The mails of all users. */
export class Mails {
  /** Newest first. */
  private copies: Copy[] = []

  constructor(private organisation: Organisation) {}

  /**
   * The outbox copy is filed first and looks up every recipient, so an unknown id throws before
   * anything is stored. The draft named by the letter stays until dropDraft is called.
   */
  send(sender: Person, letter: Letter, at = Date.now()) {
    // Someone who is both a receiver and in the copy list gets one inbox mail. A sender who writes
    // to themselves gets an outbox and an inbox copy.
    const owners = new Set([...letter.receiverIds, ...(letter.copyIds ?? [])])
    return [
      this.file(sender, 'outbox', letter, at),
      ...[...owners].map((owner) => this.file(sender, 'inbox', letter, at, owner)),
    ]
  }

  /**
   * The owner is the sender unless given, which suits the outbox and drafts. Only inbox copies
   * start unread.
   */
  file(sender: Person, box: MailBox, letter: Letter, at = Date.now(), owner = sender.user.id) {
    const { subject, content, receiverIds, copyIds = [], attachments = [] } = letter
    const usersOf = (ids: string[]) => ids.map((id) => findPerson(this.organisation, id).user)
    const receiverList = usersOf(receiverIds)
    const copy: Copy = {
      owner,
      box,
      isInTrash: false,
      mail: {
        id: newId(),
        subject,
        content,
        senderId: sender.user.id,
        senderName: sender.user.name,
        receiverList,
        copyList: usersOf(copyIds),
        receiverName: receiverList.map(({ name }) => name).join('、'),
        sendTime: dateText(at),
        attachments,
        hasAttachment: flag(attachments.length),
        isRead: flag(box !== 'inbox'),
        isDraft: flag(box === 'drafts'),
        starred: '0',
      },
    }
    this.copies.unshift(copy)
    return copy
  }

  /** Replaces the draft with the same id. */
  saveDraft(me: Person, letter: Letter) {
    this.dropDraft(me, letter)
    const { mail } = this.file(me, 'drafts', letter)
    // Filing creates a new id, so the old one is put back to let the client keep saving under the
    // same id.
    if (letter.id) mail.id = letter.id
  }

  dropDraft(me: Person, { id }: Letter) {
    // A copy goes only if owner, box and id all match. A letter without an id drops nothing.
    this.copies = this.copies.filter(
      ({ owner, box, mail }) => owner !== me.user.id || box !== 'drafts' || mail.id !== id,
    )
  }

  of = (me: Person, isInTrash = false) =>
    this.copies.filter((copy) => copy.owner === me.user.id && copy.isInTrash === isInTrash)

  find(me: Person, id: string) {
    const found = this.copies.find(({ owner, mail }) => owner === me.user.id && mail.id === id)
    if (!found) throw new Refusal('NOT_FOUND')
    return found
  }

  /** Moves mails into the trash or back. */
  move(me: Person, box: string, ids: string[], isInTrash: boolean) {
    // Looks only at copies on the opposite side, so mails that are already where they should go
    // are skipped.
    for (const copy of this.of(me, !isInTrash))
      if (copy.box === box && ids.includes(copy.mail.id)) copy.isInTrash = isInTrash
    return true
  }

  /** Deletes these mails from the trash, or all of them. */
  remove(me: Person, box: string, ids?: string[]) {
    // Only trashed copies that came from this box qualify. Without ids all of those go, but an
    // empty list deletes nothing.
    const gone = new Set(this.of(me, true).filter((copy) => copy.box === box && (!ids || ids.includes(copy.mail.id))))
    this.copies = this.copies.filter((copy) => !gone.has(copy))
    return true
  }
}

/** Returns one page of a mail list, newest first, without the fields that only an open mail shows. */
export function mailPage(copies: Copy[], query: URLSearchParams) {
  const text = (query.get('searchStr') ?? '').toLowerCase()
  const source = query.get('source') ?? 'all'
  // An empty search text matches every mail that has a subject. Filtering makes a new array, so
  // the sort does not reorder the caller's list. Times are compared as text, which works because
  // the year comes first and the fields have fixed widths.
  const found = copies
    .filter(
      ({ box, mail }) =>
        (source === 'all' || box === source) &&
        [mail.subject, box === 'inbox' ? mail.senderName : mail.receiverName].some((part) =>
          part?.toLowerCase().includes(text),
        ),
    )
    .sort((one, other) => (other.mail.sendTime ?? '').localeCompare(one.mail.sendTime ?? ''))
  // The total counts all matches, not just those on this page.
  return { content: cutPage(found, query, 10).map(row), totalElements: found.length }
}

function row({ box, isInTrash, mail }: Copy): Mail {
  const { content: _, receiverList: _receivers, copyList: _copies, attachments: _files, ...shown } = mail
  // Trashed mails name the box they came from in one field, other mails in another. For a draft
  // outside the trash the spread value is false, which adds no field.
  return { ...shown, ...(isInTrash ? { trashSource: box } : box !== 'drafts' && { starSource: box }) }
}
