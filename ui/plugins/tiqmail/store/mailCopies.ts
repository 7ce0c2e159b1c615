import { TiqApiError } from '@/api/TiqApiError'
import { STORAGE_KEYS } from '@/constants/storageKeys'
import { DictUtils } from '@/enum'
import { serverTime } from '@/utils/serverClock'
import { StorageService } from '@/utils/storage'
import { MailApi } from '../api/MailApi'
import type { Mail, MailForm } from '../types'
import { snapshotOfForm, snapshotOfMail } from '../utils/composeSnapshot'
import { findMail } from './findMail'

/** Mail times are rounded to seconds, and clocks differ a little. */
const TIME_TOLERANCE_MS = 60_000

interface SentMail {
  snapshot: string
  /** By the server's clock. */
  sentAt: number
}

/** What the server may have of a mail. */
interface Traces {
  /** Id of the draft; empty if there is none or it isn't known. */
  id: string
  /** Snapshots of the draft: as it was opened, and as it may have been saved since. */
  drafts: readonly string[]
  /** What was sent without a response, each with the number of equal mails that had been sent just before it. */
  sends: readonly (SentMail & { equalBefore: number })[]
}

/** Earlier versions of the client stored `storedDraft` and `sentAt` instead of `drafts` and `sends`. */
interface StoredCopy extends MailForm, Partial<Omit<Traces, 'id'>> {
  storedDraft?: string
  sentAt?: number
}

const copyPrefix = (userId: string): string => `${STORAGE_KEYS.preferences.unsavedMailPrefix}:${userId}:`

/** Keys of copies whose mail is still being written. */
export const heldCopies = new Set<string>()

/** The latest mails that the server has confirmed as sent. */
let sentMails: readonly SentMail[] = []
const MAX_SENT_MAILS = 20

/**
 * A mail that is being written. The client may quit or crash at any moment, so unsaved text is also kept in local storage,
 * where `rescueMails` of the next start finds it. The copy also records what each request may have changed on the server,
 * so that a mail whose response was lost is neither sent nor saved twice.
 */
export class MailCopy {
  /** The text that needs no copy: as the mail was opened or last saved. Empty while the server's text is uncertain. */
  private saved = ''
  /** The text in local storage. */
  private kept = ''
  /** The draft was last saved here, as far as is known: it is replaced without loading it first. */
  private isOwnDraft = false

  constructor(
    private traces: Traces = { id: '', drafts: [], sends: [] },
    private key = '',
  ) {}

  static ofDraft = (draft: Mail): MailCopy => new MailCopy({ id: draft.id, drafts: [snapshotOfMail(draft)], sends: [] })

  markSaved(mail: MailForm): void {
    this.saved = JSON.stringify(mail)
  }
  isUnsaved(mail: MailForm): boolean {
    return JSON.stringify(mail) !== this.saved
  }

  keep(mail: MailForm): void {
    this.key ||= copyPrefix(mail.senderId) + crypto.randomUUID()
    this.kept = JSON.stringify(mail)
    heldCopies.add(this.key)
    this.write()
  }
  private write(): void {
    if (this.kept) StorageService.writeJson('local', this.key, { ...JSON.parse(this.kept), ...this.traces })
  }
  drop(): void {
    this.kept = ''
    StorageService.removeLocal(this.key)
    this.release()
  }
  /** Leaves the copy to `rescueMails`. */
  release(): void {
    heldCopies.delete(this.key)
  }
  /** Returns true if this mail is a newer version of the draft. */
  continues(draft: Mail): boolean {
    return draft.isDraft !== DictUtils.NO && this.traces.drafts.includes(snapshotOfMail(draft))
  }
  /** Continues the copy of an earlier page if its text is newer than the draft. Returns false otherwise. */
  take(draft: Mail): boolean {
    if (!this.continues(draft)) return false
    this.traces = { ...this.traces, id: draft.id }
    heldCopies.add(this.key)
    return true
  }

  /** Saves the mail as a draft, unless the server turns out to have sent it. */
  async save(mail: MailForm): Promise<'sendSuccess' | 'draftSaveSuccess'> {
    const snapshot = snapshotOfForm(mail)
    const saved = JSON.stringify(mail)
    this.keep(mail)
    if (await this.isSent(snapshot)) return 'sendSuccess'
    const id = await this.findDraft()
    this.recordAttempt({ drafts: [...this.traces.drafts, snapshot] })
    await MailApi.saveDraft({ ...mail, id })
    this.traces = { ...this.traces, id, drafts: [snapshot] }
    this.isOwnDraft = id !== ''
    this.saved = saved
    return 'draftSaveSuccess'
  }

  /** Sends the mail, unless the server turns out to have sent it. */
  async send(mail: MailForm): Promise<'sendSuccess'> {
    const snapshot = snapshotOfForm(mail)
    this.keep(mail)
    if (!(await this.isSent(snapshot))) await this.sendAnew(mail, snapshot)
    sentMails = [...sentMails, { snapshot, sentAt: serverTime() }].slice(-MAX_SENT_MAILS)
    return 'sendSuccess'
  }

  private async sendAnew(mail: MailForm, snapshot: string): Promise<void> {
    const id = await this.findDraft()
    const { sends } = this.traces
    const sentAt = serverTime()
    const isEqual = (sent: SentMail): boolean => sent.snapshot === snapshot && sent.sentAt > sentAt - TIME_TOLERANCE_MS
    this.recordAttempt({ sends: [...sends, { snapshot, sentAt, equalBefore: sentMails.filter(isEqual).length }] })
    try {
      await MailApi.sendMail({ ...mail, id })
    } catch (error) {
      if (error instanceof TiqApiError) this.traces = { ...this.traces, sends }
      // Without a response it may have been sent all the same.
      if (!(await this.isSent(snapshot).catch(() => false))) throw error
    }
  }

  /** Stores what the next request may change on the server, as its response may be lost. */
  private recordAttempt(change: Partial<Traces>): void {
    this.traces = { ...this.traces, ...change }
    this.saved = ''
    this.isOwnDraft = false
    this.write()
  }

  private async isSent(snapshot: string): Promise<boolean> {
    const first = this.traces.sends.find((sent) => sent.snapshot === snapshot)
    if (!first) return false
    const { sentAt, equalBefore } = first
    return Boolean(await findMail('outbox', [snapshot], { since: sentAt - TIME_TOLERANCE_MS, skip: equalBefore }))
  }

  /** The id of the draft to replace. A draft with text that this client doesn't know stays: it is from another device. */
  private async findDraft(): Promise<string> {
    const { id, drafts } = this.traces
    if (!drafts.length || this.isOwnDraft) return id
    const draft = id && (await MailApi.getMailDetail(id).catch(ignoreRefusal))
    return draft && this.continues(draft) ? id : ((await findMail('drafts', drafts))?.id ?? '')
  }
}

/** The server refuses to show a mail that no longer exists. */
function ignoreRefusal(error: unknown): undefined {
  if (!(error instanceof TiqApiError)) throw error
}

/** The copies of a user's mails that are no longer being written. */
export const copiesLeftBy = (userId: string): { copy: MailCopy; mail: MailForm }[] =>
  StorageService.localKeys()
    .filter((key) => key.startsWith(copyPrefix(userId)) && !heldCopies.has(key))
    .flatMap((key) => {
      const stored = StorageService.readJson('local', key) as StoredCopy | null
      if (!stored) return []
      const { storedDraft, sentAt, drafts = storedDraft ? [storedDraft] : [], sends, ...mail } = stored
      const earlierSends = sentAt ? [{ snapshot: snapshotOfForm(mail), sentAt, equalBefore: 0 }] : []
      return { copy: new MailCopy({ id: mail.id, drafts, sends: sends ?? earlierSends }, key), mail }
    })
