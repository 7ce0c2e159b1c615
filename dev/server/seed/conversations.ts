/*
 * Describes the chats that the server is seeded with, as data that refers to people by login name,
 * to groups by key and to times by minutes before the start. Most chats are written out line by
 * line, while `smallTalk` computes one long chat from a few sentences and pictures. Files are made
 * through a kit bound to the given `files` while the list is built. The pinned and silenced chats
 * at the end name their chats in the same way as the list.
 */
import type { Files } from '../state/files'
import { fileKit, type Piece } from './files'

/**
 * `quotes` and `bundles` count lines, not minutes. In the first chat, `quotes: 2` in the fourth
 * line means the second one, the picture `首页方案 A.png`. A line inserted between the two would make
 * it point to another message.
 */
export interface Line {
  from: string
  /** Minutes before the server's start. */
  ago: number
  /**
   * A string is the text of a message. Other kinds are a `Piece` with its own type, content and
   * details, like the location in the first chat.
   */
  says: string | Piece
  /** Login names of the mentioned users, or all. */
  at?: string[] | 'all'
  /** The quoted line, counted back from this one. */
  quotes?: number
  /** Earlier lines that are forwarded together, counted back from this one. */
  bundles?: number
}

export interface SeedConversation {
  /** A group's key, or the login names of two people. */
  in: string | [string, string]
  /**
   * Oldest first, so `ago` falls from line to line.
   */
  lines: Line[]
}

const long = `今天把消息列表的滚动问题从头理了一遍，结论如下：

1. 打开会话时先定位到最新一条，再加载图片，高度变化时以视线所在的一行为准；
2. 向上翻看时，新消息只计数，不移动画面；
3. 超过八十行才启用窗口化列表，日期分隔线也算一行。

In short: the line under the reader's eye never moves. Pictures reserve their space before they load, so nothing jumps. `

/**
 * `smallTalk` takes every seventh of these twelve, starting over at the end: 0, 7, 2, 9 and so on.
 * As 7 and 12 share no divisor, all come up before one repeats; with a different number of
 * sentences that may no longer hold.
 */
const chatter = [
  '早上好！',
  'Morning all ☀️',
  '午饭去哪儿？face[微笑]',
  'The new canteen has dumplings today.',
  '我在三楼会议室，投影仪好像坏了。',
  "I'll bring the adapter, give me five minutes.",
  '收到',
  '周报已经发到邮箱了，麻烦大家看一下有没有遗漏的内容，特别是上周上线的两个功能和对应的数据。',
  'Looks good to me 👍',
  'https://example.com/wiki/onboarding?lang=zh&from=chat',
  '下午的评审改到三点，地点不变。',
  "Could somebody water the plants on the second floor while I'm away? Thank you!",
]

/** Weeks of short messages with some pictures, long enough to scroll. */
function smallTalk(people: string[], pictures: Piece[]): Line[] {
  // The index of a picture is a whole number only at every 17th place: 0 gives the first picture,
  // 17 the second, 51 the first again. Elsewhere it is a fraction, finds nothing, and a sentence
  // is used. The power makes the gaps grow towards the past: the last line is 25 minutes old, the
  // one before it 28, and the first about 11,000, which is more than seven days.
  return Array.from({ length: 170 }, (_, place) => ({
    from: people[(place * 5 + Math.floor(place / 7)) % people.length] ?? '',
    ago: 25 + (169 - place) ** 1.6 * 3,
    says: pictures[(place / 17) % pictures.length] ?? chatter[(place * 7) % chatter.length] ?? '',
  }))
}

export function seedConversations(files: Files): SeedConversation[] {
  const { picture, document, voice, film } = fileKit(files)
  return [
    {
      in: ['lilei', 'hanmeimei'],
      lines: [
        { from: 'hanmeimei', ago: 2900, says: '首页的新方案出来了，你帮我看看？face[微笑]' },
        { from: 'hanmeimei', ago: 2899, says: picture('首页方案 A.png', 1280, 800) },
        { from: 'hanmeimei', ago: 2898, says: picture('手机长图.png', 320, 2000) },
        { from: 'lilei', ago: 2890, says: '第一张很清爽。长图里第三屏的间距好像大了一点。', quotes: 2 },
        { from: 'hanmeimei', ago: 2885, says: document('设计说明 <v2> & 附录.txt', '设计说明：间距以 4 为单位。') },
        { from: 'lilei', ago: 1500, says: document('Roadmap 2026.pdf', 'Roadmap 2026') },
        { from: 'hanmeimei', ago: 1496, says: film('团建日落.webm') },
        { from: 'hanmeimei', ago: 1495, says: voice([523, 659, 784, 659, 523, 587]) },
        { from: 'lilei', ago: 1490, says: long },
        { from: 'hanmeimei', ago: 1480, says: '太好了，转给你们昨天的讨论' },
        { from: 'hanmeimei', ago: 1479, says: '关于首页的讨论', bundles: 6 },
        {
          from: 'hanmeimei',
          ago: 180,
          says: {
            messageType: 'location',
            content: '[Location]西湖文化广场',
            extend: { name: '西湖文化广场', address: '浙江省杭州市拱墅区', latitude: 30.2789, longitude: 120.1635 },
          },
        },
        { from: 'lilei', ago: 175, says: { messageType: 'back', content: '' } },
        { from: 'lilei', ago: 174, says: '那我们六点在门口见' },
        {
          from: 'lilei',
          ago: 90,
          says: { messageType: 'video-result', content: '', extend: { result: true, video: false, duration: 260_000 } },
        },
        { from: 'hanmeimei', ago: 30, says: '好的！记得带上样品 face[耶]' },
        { from: 'hanmeimei', ago: 29, says: picture('样品.png', 480, 480) },
      ],
    },
    {
      in: 'sprint',
      lines: [
        { from: 'lilei', ago: 4300, says: { messageType: 'event', content: '李雷创建了群聊' } },
        { from: 'lilei', ago: 4299, says: '大家好，这一轮的重点是消息的可靠性 @所有人 ', at: 'all' },
        { from: 'james', ago: 1600, says: 'Reproduced it: `a < b && b > c` is cut after the first "<".' },
        { from: 'zhangwei', ago: 1590, says: '<b>这不是粗体</b><img src=x onerror=alert(1)> 应该原样显示' },
        { from: 'build', ago: 300, says: 'Build #1842 passed in 3 min 12 s: https://example.com/builds/1842' },
        { from: 'emma', ago: 120, says: '@王芳 could you check the wording of the dialog?', at: ['wangfang'] },
        { from: 'wangfang', ago: 110, says: '看过了，没问题', quotes: 1 },
        { from: 'lilei', ago: 100, says: '谢谢！今天下班前合并。' },
        { from: 'james', ago: 12, says: '@雷子 the branch is ready, please have a look.', at: ['lilei'] },
        { from: 'zhangwei', ago: 10, says: document('benchmark.csv', 'rows,ms\n100,4\n1000,31\n') },
      ],
    },
    {
      in: 'everyone',
      lines: smallTalk(
        ['lilei', 'emma', 'zhangwei', 'sofia', 'chenjing', 'james', 'wangfang2'],
        [picture('office.png', 640, 420), picture('stairs.png', 300, 520), picture('view.png', 900, 260)],
      ),
    },
    {
      in: ['lilei', 'emma'],
      lines: [
        { from: 'emma', ago: 5800, says: 'Do you have the brand colours somewhere?' },
        { from: 'lilei', ago: 5790, says: 'Yes: https://example.com/brand/colours#primary, or ask design@example.com' },
        { from: 'emma', ago: 60, says: 'Thanks! Lunch on Thursday?' },
      ],
    },
    {
      in: 'announcements',
      lines: [
        { from: 'chenjing', ago: 9000, says: '五一放假安排：5 月 1 日至 5 日。Holiday from 1 to 5 May.', at: 'all' },
        { from: 'chenjing', ago: 1300, says: document('2026 假期安排.pdf', 'Holidays 2026') },
      ],
    },
    {
      in: 'hiking',
      lines: [
        { from: 'sofia', ago: 2000, says: picture('ridge.png', 900, 375) },
        { from: 'lilei', ago: 1990, says: '这周六去吗？' },
        { from: 'sofia', ago: 1980, says: 'Yes, seven o’clock at the north gate.' },
        { from: 'emma', ago: 1970, says: "I'm in!" },
      ],
    },
    {
      in: ['lilei', 'wangfang'],
      lines: [
        { from: 'wangfang', ago: 7300, says: '客户想要一份离线部署的说明，方便发我吗？' },
        { from: 'lilei', ago: 7290, says: document('部署说明.md', '# 部署说明\n\n1. 安装\n2. 启动\n') },
      ],
    },
    {
      in: ['lilei', 'wangfang2'],
      lines: [
        { from: 'wangfang2', ago: 4400, says: '报销单还差一张发票哦' },
        { from: 'lilei', ago: 4390, says: '马上补 face[微笑]' },
      ],
    },
    {
      in: ['lilei', 'build'],
      lines: [
        { from: 'build', ago: 1700, says: 'Build #1839 failed: 2 tests' },
        { from: 'build', ago: 1650, says: 'Build #1840 passed' },
        { from: 'build', ago: 300, says: 'Build #1842 passed' },
      ],
    },
    { in: 'brand', lines: [{ from: 'emma', ago: 10200, says: 'First sketches on Monday.' }] },
    { in: ['emma', 'james'], lines: [{ from: 'james', ago: 400, says: 'Coffee?' }] },
  ]
}

/** Pinned and silenced chats, by login name. */
export const pinned: Record<string, SeedConversation['in'][]> = { lilei: ['sprint'], emma: [['lilei', 'emma']] }
/**
 * The entries repeat values of `in` from the list above, pairs in the same order, so a group key
 * that changes there has to change here too.
 */
export const quiet: Record<string, SeedConversation['in'][]> = {
  lilei: ['hiking', ['lilei', 'build']],
  james: ['everyone'],
}
