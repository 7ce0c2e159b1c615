/*
 * Fills the mailboxes with Emma at the centre. Drafts name people by login name; write resolves
 * the names to ids and sends the letter with a time in the past. Mails from colleagues go first,
 * then Emma's own letters, her unsent drafts and one very old mail. Flags such as read, starred or
 * in the trash are set afterwards on the entries that sending returns.
 */
import type { MailAttachment } from '../../../ui/plugins/tiqmail/types'
import { landscape } from '../media/landscape'
import type { Files } from '../state/files'
import type { Mails } from '../state/mails'
import type { Organisation } from '../state/organisation'

/**
 * People are login names here. In cc and files, absent means none.
 */
interface Draft {
  from: string
  to: string[]
  cc?: string[]
  subject: string
  content: string
  files?: MailAttachment[]
}

const DAY_MS = 86_400_000
const TEAM = ['emma', 'james', 'zhangwei', 'hanmeimei', 'sofia']

/** Mails that colleagues send to Emma, repeated in turn. */
function colleagues(files: Files): (round: number) => Draft[] {
  // Spaces become hyphens in the stored path but stay in the shown name: "north gate.png" is
  // stored as "mail-north-gate.png". File names must differ, as the path depends on nothing else.
  const file = (fileName: string, body: Buffer) => {
    const filePath = files.store(`mail-${fileName.replaceAll(' ', '-')}`, body)
    return { fileName, filePath, fileSize: body.length }
  }
  // Attachments are stored once, when colleagues is called; the function it returns reuses them in
  // each round.
  const photos = ['north gate.png', 'ridge.png', 'summit.png'].map((name, place) =>
    file(name, landscape(640, 400, place)),
  )
  // The first photo is both shown inside the design mail, by its path, and attached to it.
  const [drawing] = photos
  const notes = file('notes.txt', Buffer.from('间距以 4 为单位。'))
  const contract = file('contract.pdf', Buffer.from('%PDF-1.4'))
  // Round 0 is the newest, so numbers fall as rounds rise: the sprint goes 48, 42, 36, 30, 24 and
  // the build starts at 1842 and ends at 1454.
  return (round) => [
    {
      from: 'lilei',
      to: TEAM,
      subject: `Sprint ${48 - round * 6} review`,
      content: `<p>Hello everybody,</p><p>we meet on <strong>Thursday at three</strong> in the big room. On the list:</p><ul><li>the message list keeps its place</li><li>downloads that were cut off go on</li><li>what we learnt from the last release</li></ul><p>The notes are in the <a href="https://example.com/wiki/sprint">wiki</a>.</p><p>李雷</p>`,
    },
    {
      from: 'hanmeimei',
      to: ['emma'],
      cc: ['lilei'],
      subject: `首页改版：第 ${5 - round} 轮视觉稿`,
      content: `<p>Emma 你好，</p><p>新的视觉稿好了，主要改了间距和配色：</p><p><img src="${drawing?.filePath}" alt="首页"></p><p>原图在附件里，有意见直接回我就行。</p>`,
      files: [notes, ...photos.slice(0, 1)],
    },
    {
      from: 'build',
      to: ['emma'],
      subject: `Build #${1842 - round * 97} passed with 3 warnings`,
      content: '<pre>packages/ui    ok    41 s\npackages/host  ok    12 s\nwarnings       3</pre>',
    },
    {
      from: 'james',
      to: ['emma', 'lilei'],
      subject:
        'Re: Re: Fwd: Notes from the reliability review, with every open question, who answers it and by when (please read them before the next one)',
      content:
        '<p>Thanks, that answers most of it. One question is left: who tells the support team?</p><div class="tiqmail-quote-block"><div class="tiqmail-quote-block__header"><p class="tiqmail-quote-block__line">------------------ Original Mail ------------------</p><p class="tiqmail-quote-block__line">Sender: 李雷</p><p class="tiqmail-quote-block__line">Subject: Notes from the reliability review</p></div><div class="tiqmail-quote-block__content"><p>Please find the notes below.</p><ol><li>Reconnecting takes too long after a night.</li><li>Nobody sees why an upload failed.</li></ol></div></div>',
    },
    {
      from: 'sofia',
      to: ['emma'],
      subject: 'Contract with Nordwind: two questions',
      content:
        '<p>Hi Emma,</p><p>they ask whether the logo may stand on the invoice, and for a version without the gradient. Could you send me both by Friday?</p><p>Thank you!<br>Sofía</p>',
      files: [contract],
    },
    {
      from: 'wangfang2',
      to: ['emma'],
      subject: '报销单还差一张发票',
      content: '<p>麻烦补一下上个月的出租车发票，谢谢！</p>',
    },
    {
      from: 'chenjing',
      to: [...TEAM, 'lilei', 'wangfang', 'wangfang2'],
      subject: '放假安排 Office closed next Monday',
      content: '<p>下周一放假一天。</p><p>The office stays closed on Monday. Please switch off your screens.</p>',
    },
    { from: 'zhangwei', to: ['emma'], subject: '', content: '<p>会议室的投影仪修好了。</p>' },
    {
      from: 'sofia',
      to: ['emma', 'james', 'hanmeimei'],
      subject: 'Photos from the ridge',
      content: '<p>Here they are. Next time we start earlier.</p>',
      files: photos,
    },
  ]
}

/**
 * Gives eight drafts, two per receiver: even places hold the logo mail and odd ones the workshop
 * mail.
 */
const answers: Draft[] = ['hanmeimei', 'sofia', 'james', 'lilei'].flatMap((to, place) => [
  { from: 'emma', to: [to], subject: 'Logo without the gradient', content: '<p>Here is the link to the folder.</p>' },
  {
    from: 'emma',
    to: [to, 'chenjing'],
    subject: `Workshop ${place + 1}: who brings what`,
    content: '<p>I bring the paper, you bring the ideas.</p>',
  },
])

/** Three years of mails, oldest first. */
export function writeMails(mails: Mails, { people }: Organisation, files: Files) {
  const byLogin = new Map([...people.values()].map((person) => [person.user.loginName, person]))
  // A login name that nobody has is dropped without an error.
  const idsOf = (names: string[]) => names.flatMap((name) => byLogin.get(name)?.user.id ?? [])
  const emma = byLogin.get('emma')
  const write = ({ from, to, cc = [], files: attachments = [], subject, content }: Draft, daysAgo: number) => {
    const sender = byLogin.get(from)
    // An unknown sender gives an empty list, so callers can loop over or destructure the result
    // without a check.
    if (!sender) return []
    const letter = { subject, content, attachments, receiverIds: idsOf(to), copyIds: idsOf(cc) }
    return mails.send(sender, letter, Date.now() - daysAgo * DAY_MS)
  }

  // Five rounds of nine drafts make places 0 to 44, with 0 the newest.
  const received = [0, 1, 2, 3, 4].flatMap(colleagues(files))
  // The places are attached before reversing, so the oldest mail is sent first while its place
  // still counts from the newest.
  for (const [place, draft] of [...received.entries()].reverse()) {
    // The gaps widen with age: place 0 is about 14 minutes old, place 1 a day, place 10 about 68
    // days and place 44 some 1017 days.
    for (const { mail, owner } of write(draft, 0.01 + place ** 1.83)) {
      // The newest mails are unread, and some of the older ones.
      if (place > 5 && place % 11) mail.isRead = '1'
      // A mail may have several receivers, so the owner is compared to star Emma's copy alone.
      // This hits places 4, 13, 22, 31 and 40.
      if (owner === emma?.user.id && place % 9 === 4) mail.starred = '1'
    }
  }
  for (const [place, draft] of answers.entries()) {
    // The first returned entry is treated as the sender's copy. The letters run from 90 days ago
    // down to 13, oldest first.
    const [sent] = write(draft, 90 - place * 11)
    if (sent && place % 3 === 0) sent.mail.starred = '1'
    if (sent && place === 1) sent.isInTrash = true
  }
  if (!emma) return
  // The first draft is addressed to Sofia; the second has no receiver and lies in the trash.
  for (const [place, subject] of ['Ideas for the summer party', 'Half a thought'].entries()) {
    const letter = { subject, content: '<p>To be continued.</p>', receiverIds: idsOf(place ? [] : ['sofia']) }
    mails.file(emma, 'drafts', letter).isInTrash = place === 1
  }
  // Skips the first returned entry, which is the one treated as the sender's above, and takes the
  // next. At 1100 days this mail is older than the rest.
  const [old] = write(
    { from: 'build', to: ['emma'], subject: 'Build #12 failed', content: '<p>2 tests</p>' },
    1100,
  ).slice(1)
  if (old) old.isInTrash = true
}
