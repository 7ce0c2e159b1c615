/*
 * Supplies the people the development server starts with: a department tree, the accounts, and
 * friend requests between them. The parts refer to each other by plain strings. A deptId has to
 * match an id in the tree, while newcomers and friendRequests name people by loginName, so a
 * renamed login or department id must be changed in each place that uses it.
 */
import type { Dept, User } from '../../../ui/types'

/** The password of all accounts. They protect nothing. */
export const password = 'Practice1'

export const departments: Dept[] = [
  {
    id: '100',
    label: '青禾科技 Greenfield',
    children: [
      {
        id: '110',
        label: '产品研发 Product',
        children: [
          { id: '111', label: '研发 Engineering', children: [] },
          { id: '112', label: '设计 Design', children: [] },
        ],
      },
      { id: '120', label: '市场与销售 Sales', children: [] },
      { id: '130', label: '人事与财务 Office', children: [] },
    ],
  },
]

/**
 * Only loginName and about are required. The rest of User may be left out, as deptId is for tom.
 */
type Entry = Partial<User> & { loginName: string; picture?: boolean; about: string }

/**
 * Ids and mobile numbers derive from the place in this list: lilei at place 0 gets an id ending in
 * 10 and the mobile 13800001001, tom at place 11 an id ending in 21 and 13800001012. An insertion
 * renumbers everyone after it. The entry is spread last, so a value written in it wins over a
 * derived one.
 */
export const staff: Entry[] = [
  { loginName: 'lilei', name: '李雷', deptId: '111', picture: true, about: 'owns groups, may administer' },
  {
    loginName: 'hanmeimei',
    name: '韩梅梅',
    sex: '1',
    deptId: '112',
    picture: true,
    about: 'shares a chat of every kind with 李雷',
  },
  { loginName: 'emma', name: 'Emma Clarke', sex: '1', deptId: '112', picture: true, about: 'writes English' },
  { loginName: 'james', name: "James O'Neill", deptId: '111', about: 'friend requests wait for him' },
  { loginName: 'zhangwei', name: '张伟', deptId: '111', picture: true, about: 'muted in the hiking group' },
  {
    loginName: 'wangfang',
    name: '王芳',
    sex: '1',
    deptId: '120',
    about: 'shares her name with a colleague; no messages from strangers',
  },
  { loginName: 'wangfang2', name: '王芳', sex: '1', deptId: '130', picture: true, about: 'the other 王芳' },
  {
    loginName: 'chenjing',
    name: '陈静',
    sex: '1',
    deptId: '130',
    about: 'owns the announcements, where all others are muted',
  },
  { loginName: 'sofia', name: 'Sofía Martínez', sex: '1', deptId: '120', picture: true, about: 'Sales' },
  { loginName: 'build', name: '构建机器人 Build Bot', deptId: '111', about: 'reports builds' },
  {
    loginName: 'lina',
    name: '李娜',
    sex: '1',
    deptId: '120',
    needChangePassword: true,
    about: 'must change the password first',
  },
  { loginName: 'tom', name: 'Tom <tom@example.com>', about: 'without a department: sees the safety notice' },
].map((entry, place) => ({
  id: `18400000000000000${10 + place}`,
  mobile: `1380000${1001 + place}`,
  email: `${entry.loginName}@example.com`,
  ...entry,
}))

/** Users without friends. */
export const newcomers = ['lina', 'tom']

/**
 * Each request has a newcomer on one side; lina both sends one and receives one.
 */
export const friendRequests = [
  { from: 'tom', to: 'lilei', message: "Hi, I'm Tom, the new photographer." },
  { from: 'tom', to: 'james', message: 'Emma gave me your name.' },
  { from: 'lina', to: 'james', message: '你好，我是销售部新来的李娜' },
  { from: 'lilei', to: 'lina', message: '欢迎加入！我是研发部的李雷' },
]
