import { FetchRequest } from '@/api/FetchRequest'
import type { ListPage } from '@/types'
import { path } from '@/utils/path'
import type { Mail, MailForm, MailSource } from '../types'

const URL = '/tiq/plugin/tiqmail'
const PAGE_SIZE = 10

function fetchPage(address: string, pageNum: number, pageSize: number, filter: Record<string, string>) {
  const query = new URLSearchParams({ pageNum: String(pageNum), pageSize: String(pageSize) })
  for (const [name, value] of Object.entries(filter)) if (value) query.set(name, value)
  // Some servers do not decode "+" as a space.
  return FetchRequest.get<ListPage<Mail>>(`${URL}${address}?${query.toString().replaceAll('+', '%20')}`, true)
}

const boxList =
  (address: string) =>
  (pageNum = 1, pageSize = PAGE_SIZE, searchStr = '') =>
    fetchPage(address, pageNum, pageSize, { searchStr })
const mixedList =
  (address: string) =>
  (pageNum = 1, pageSize = PAGE_SIZE, source: MailSource = 'all', searchStr = '') =>
    fetchPage(address, pageNum, pageSize, { source, searchStr })
const star = (address: string) => (mailId: string, starred: boolean) =>
  FetchRequest.put(URL + address + path`/${mailId}/star?starred=${starred}`, '', true)

// These return false if the server did not do it.
const change = (method: 'post' | 'del', address: string) => (mailIds: string[]) =>
  FetchRequest[method]<boolean>(URL + address, JSON.stringify(mailIds), true)
const empty = (address: string) => () => FetchRequest.del<boolean>(URL + address, '', true)

export class MailApi {
  static getInbox = boxList('/inbox')
  static getOutbox = boxList('/outbox')
  static getDrafts = boxList('/drafts')
  static getStarred = mixedList('/starred')
  static getTrash = mixedList('/trash')

  static getMailDetail(mailId: string) {
    return FetchRequest.get<Mail>(URL + path`/${mailId}`, true)
  }
  static sendMail(mail: MailForm) {
    return FetchRequest.post(`${URL}/send`, JSON.stringify(mail), true)
  }
  static saveDraft(mail: MailForm) {
    return FetchRequest.post(`${URL}/draft`, JSON.stringify(mail), true)
  }
  static getUnreadCount() {
    return FetchRequest.get<number>(`${URL}/unread/count`, true)
  }
  static markAsRead(mailId: string) {
    return FetchRequest.put(URL + path`/${mailId}/read`, '', true)
  }
  /** Returns how many mails were unread. */
  static markAllAsRead() {
    return FetchRequest.put<number>(`${URL}/inbox/read-all`, '', true)
  }
  static setInboxStar = star('/inbox')
  static setOutboxStar = star('/outbox')

  static inboxDeleteMails = change('del', '/inbox')
  static outboxDeleteMails = change('del', '/outbox')
  static draftsDeleteMails = change('del', '/drafts')
  static restoreInboxTrash = change('post', '/trash/inbox/restore')
  static restoreOutboxTrash = change('post', '/trash/outbox/restore')
  static restoreDraftsTrash = change('post', '/trash/drafts/restore')
  static permanentDeleteInboxTrash = change('del', '/trash/inbox')
  static permanentDeleteOutboxTrash = change('del', '/trash/outbox')
  static permanentDeleteDraftsTrash = change('del', '/trash/drafts')
  static emptyInboxTrash = empty('/trash/inbox/empty')
  static emptyOutboxTrash = empty('/trash/outbox/empty')
  static emptyDraftsTrash = empty('/trash/drafts/empty')
}

/** The calls that exist for each box. */
export const BOX_CALLS = {
  inbox: {
    fetchPage: MailApi.getInbox,
    setStar: MailApi.setInboxStar,
    deleteMails: MailApi.inboxDeleteMails,
    restore: MailApi.restoreInboxTrash,
    deleteForGood: MailApi.permanentDeleteInboxTrash,
    empty: MailApi.emptyInboxTrash,
  },
  outbox: {
    fetchPage: MailApi.getOutbox,
    setStar: MailApi.setOutboxStar,
    deleteMails: MailApi.outboxDeleteMails,
    restore: MailApi.restoreOutboxTrash,
    deleteForGood: MailApi.permanentDeleteOutboxTrash,
    empty: MailApi.emptyOutboxTrash,
  },
  drafts: {
    fetchPage: MailApi.getDrafts,
    setStar: undefined,
    deleteMails: MailApi.draftsDeleteMails,
    restore: MailApi.restoreDraftsTrash,
    deleteForGood: MailApi.permanentDeleteDraftsTrash,
    empty: MailApi.emptyDraftsTrash,
  },
}
