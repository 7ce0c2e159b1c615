/*
 * Makes one-line conversations that each hold a document, by cycling through fixed names and
 * chats. A count of zero or less gives an empty list.
 */
import type { Files } from '../state/files'
import type { SeedConversation } from './conversations'
import { fileKit } from './files'

const names = [
  '会议纪要.docx',
  'Budget.xlsx',
  '产品手册.pdf',
  'Screenshot.png',
  '季度汇报.pptx',
  'Release notes.md',
  '合同扫描件.PDF',
  'Logo sources.zip',
  '通讯录.xls',
  'Interview.mp3',
  '培训录像.mp4',
  'server.log',
  'Floor plan.dwg',
  'LICENSE',
]
const places: SeedConversation['in'][] = [
  'sprint',
  ['lilei', 'hanmeimei'],
  'everyone',
  ['lilei', 'emma'],
  'hiking',
  ['lilei', 'zhangwei'],
]

/** Files from earlier months, most of them received. */
export function oldFiles(files: Files, count: number): SeedConversation[] {
  // The name 'old' keeps these hashes apart from those of kits using the default 'seed'.
  const { document } = fileKit(files, 'old')
  return Array.from({ length: count }, (_, place) => {
    const chat = places[place % places.length] ?? 'everyone'
    const [me, other] = typeof chat === 'string' ? ['lilei', 'emma'] : chat
    // Place 0 gives "会议纪要 1.docx" and place 14 "会议纪要 2.docx". "LICENSE" has no ending, so place 13
    // becomes "LICENSE 1" without a trailing dot.
    const [name = '', ending] = names[place % names.length]?.split('.') ?? []
    const fileName = [`${name} ${Math.floor(place / names.length) + 1}`, ending].filter(Boolean).join('.')
    const says = document(fileName, fileName)
    // Four in five come from the other person. The newest is 20,000 minutes old, almost 14 days,
    // and each further one is 40 hours older.
    return { in: chat, lines: [{ from: place % 5 ? other : me, ago: 20_000 + place * 2_400, says }] }
  })
}
