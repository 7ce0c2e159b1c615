import { messageInfo } from '@/constants/toasts'
import type { IWindowControl } from '@/view-logic/platform/windowControl'

/** Shows each request to the desktop host as a toast. */
export const sampleWindowControl = new Proxy({ isWeb: false } as IWindowControl, {
  get: (target, name) => (name === 'isWeb' ? target.isWeb : () => messageInfo(`windowControl.${String(name)}()`)),
})

const minutesAgo = (minutes: number): number => Date.now() - minutes * 60_000

export const rows = [
  {
    id: '1',
    username: '产品周会',
    text: '周宁：原型已经更新，大家看看第三屏',
    isGroup: true,
    top: true,
    unreadCount: 3,
    lastTime: minutesAgo(2),
  },
  {
    id: '2',
    username: 'Amelia Hartmann',
    text: 'Can you send me the signed contract before lunch?',
    active: true,
    lastTime: minutesAgo(14),
  },
  { id: '3', username: '陈雨桐', text: '[草稿] 好的，我下午三点前把', isDraft: true, lastTime: minutesAgo(61) },
  {
    id: '4',
    username: 'Infrastructure on-call rota and incident reviews',
    text: 'Deploy finished: 42 services, no errors',
    isGroup: true,
    unreadCount: 1280,
    lastTime: minutesAgo(2000),
  },
  { id: '5', username: '李明', text: '[图片]', lastTime: minutesAgo(9000) },
  {
    id: '6',
    username: 'Quarterly numbers',
    text: 'Writing…',
    leadingIcon: 'icon-t-shipinhuiyi',
    busy: true,
    deletable: true,
    trailText: '12',
  },
  { id: '7', username: 'Tomás Riva', lastTime: minutesAgo(600_000) },
]

export const people = Array.from({ length: 5 }, (_, index) => ({
  name: ['王小明', 'Priya Raman', 'Noah Becker', '赵静', 'Lena Ortiz'][index],
  department: ['研发部', 'Design', 'Sales', '人事部', 'Support'][index],
  state: ['active', 'active', 'invited', 'locked', 'active'][index],
  joined: `2024-0${index + 1}-1${index}`,
}))
