import { expect, it } from 'vitest'
import type { Group } from '@/types'
import { findSendingBlock, type SendingRights } from './sendingRules'

const chat = { id: 'team', name: 'Team', avatar: '', type: 'group' as const }
const member: SendingRights = { chat, isMember: true, isMaster: false, mutedUserIds: [], userId: 'me' }
const prohibiting: Group = { id: 'team', name: 'Team', prohibition: '1' }

it.each<[string, Partial<SendingRights>, ReturnType<typeof findSendingBlock>]>([
  ['a member may send', {}, undefined],
  ['a muted member may not', { mutedUserIds: ['you', 'me'] }, 'muted'],
  ['nor may anybody while the group is muted', { group: prohibiting, mutedUserIds: ['me'] }, 'prohibition'],
  ['except its owner', { group: prohibiting, isMaster: true }, undefined],
  ['a removed member may not, whatever else is known', { isMember: false, group: prohibiting }, 'notGroupMember'],
  ['a friend chat has no such rules', { chat: { ...chat, type: 'friend' }, mutedUserIds: ['me'] }, undefined],
])('%s', (_, rights, block) => {
  expect(findSendingBlock({ ...member, ...rights })).toBe(block)
})
