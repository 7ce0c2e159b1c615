import type { SensitiveWordHit } from '../../../ui/types'
import { dateText } from '../state/organisation'

const kinds = ['内部', '绝密', '免费', '高额', '代开', '刷单', '非法', '境外', '匿名', '假冒', 'secret ']
const things = ['报价', '合同', '返利', '贷款', '发票', '账号', '转账', '彩票', '名单', 'offer']

/** Some words that occur in messages, and enough others for several pages. */
export const words = [
  '样品',
  '会议室',
  'dumplings',
  '不是粗体',
  ...kinds.flatMap((kind) => things.map((thing) => kind + thing)),
]

/** Hits in chats that no longer exist. */
export const oldHits: SensitiveWordHit[] = [
  { chatType: 'group' as const, chatName: '已解散的群 <2025>' },
  { chatType: 'friend' as const, chatName: '离职同事' },
].map((chat) => ({
  ...chat,
  nickname: '赵六 <b>',
  hitWords: ['样品'],
  originalContent: '<i>样品</i> 放在前台了',
  hitTime: dateText(Date.now() - 40 * 86_400_000),
}))
