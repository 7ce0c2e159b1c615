/*
 * Describes the demo groups as plain data. People are given by login name and groups by key;
 * organisation.ts turns both into ids, fills in default settings and creates the pending
 * invitations.
 */
import type { Group } from '../../../ui/types'

/**
 * Fields taken from Group are spread over the defaults in organisation.ts, so an entry states just
 * what differs.
 */
interface Entry extends Partial<Group> {
  /**
   * Looked up after login names, so it must not equal one.
   */
  key: string
  name: string
  /**
   * Added to the members automatically, so the list below need not repeat it.
   */
  owner: string
  /** If absent, everyone with a department. */
  members?: string[]
  picture?: boolean
  muted?: string[]
  nicknames?: Record<string, string>
  /** Users who wait for the owner's approval, and who invited them. */
  invites?: { from: string; user: string }[]
}

/**
 * The position decides the id: the first group's ends in 10, the next in 11. Inserting an entry in
 * the middle shifts the ids after it.
 */
export const groups: Entry[] = [
  {
    key: 'everyone',
    name: '青禾全员 Everyone',
    owner: 'lilei',
    picture: true,
    announcement: '周五下午四点茶歇，欢迎大家。Tea on Friday at four.',
  },
  {
    key: 'sprint',
    name: 'R&D <Sprint 42>',
    owner: 'lilei',
    members: ['hanmeimei', 'emma', 'james', 'zhangwei', 'wangfang', 'wangfang2', 'build'],
    announcement: '每天十点站会 Stand-up at ten',
    nicknames: { james: 'James (on call)', lilei: '雷子' },
  },
  {
    key: 'announcements',
    name: '公司公告 Announcements',
    owner: 'chenjing',
    picture: true,
    prohibition: '1',
    openInvite: '0',
  },
  {
    key: 'hiking',
    name: '周末爬山 Hiking',
    owner: 'sofia',
    members: ['lilei', 'emma', 'zhangwei', 'wangfang2'],
    inviteCheck: '1',
    muted: ['zhangwei'],
    invites: [{ from: 'lilei', user: 'james' }],
  },
  {
    key: 'brand',
    name: '品牌升级小组',
    owner: 'lilei',
    members: ['hanmeimei', 'emma', 'sofia'],
    inviteCheck: '1',
    prohibitFriend: '1',
    invites: [
      { from: 'emma', user: 'tom' },
      { from: 'hanmeimei', user: 'wangfang' },
    ],
  },
  // Some of 李雷's favourites are from this group.
  { key: 'photos', name: '摄影小组 Photos', owner: 'sofia', members: ['wangfang2'] },
]
