import type { ChatType } from '@/enum'
import type { Flag } from './message'

export interface User {
  id: string
  name: string
  loginName?: string
  avatar?: string
  remark?: string
  /** Name in the group whose member list this record came with. */
  groupNickName?: string
  sex?: string
  mobile?: string
  email?: string
  deptId?: string
  canAddFriend?: Flag
  needChangePassword?: boolean
}

/** Somebody who can be chosen in the user picker, or a group as the conversation it is. */
export interface UserSelectItem extends User {
  /** "group" for conversations of a group only: members of one are people like all others. */
  chatType: ChatType
  /** The list they were met in, which decides by what name they go. */
  __source: 'chat' | 'friend' | 'group' | 'dept' | 'initial' | 'currentUser'
}

export interface Group {
  id: string
  name: string
  avatar?: string
  /** The owner. */
  master?: string
  openInvite?: Flag
  inviteCheck?: Flag
  prohibition?: Flag
  prohibitFriend?: Flag
  announcement?: string
  myGroupNickName?: string
}

/** What whoever runs a group decides about it. */
export type GroupForm = Required<
  Pick<Group, 'name' | 'avatar' | 'openInvite' | 'inviteCheck' | 'prohibition' | 'prohibitFriend' | 'announcement'>
>

export interface FriendRequest {
  id: string
  /** Who asks. */
  userId: string
  /** Who is asked. */
  friendId: string
  message?: string
  state?: string
  createTime?: string
  groupId?: string
}

/** A request before it is sent. */
export type NewFriendRequest = Pick<FriendRequest, 'friendId' | 'userId' | 'message' | 'groupId'>

export type FriendStatus =
  'SUCCESS' | 'ALREADY_FRIEND' | 'ALREADY_REQUEST' | 'NOT_ALLOW_FRIEND' | 'GROUP_PROHIBIT_FRIEND' | 'WAIT_CHECK'

/** The answer to a friend request; servers write the code in either form. */
export interface AddFriendResult {
  code: string | { name: string }
  msg?: string
}

export interface FriendRequestLog {
  id: string
  userId: string
  friendId: string
  operatorId?: string
  action: string
  triggerType?: string
  resultCode?: string
  relationId?: string
  message?: string
  createTime: string
}

export interface GroupInvite {
  id: string
  groupId: string
  fromId: string
  userId: string
  createTime?: string
}

/** Join requests of one group that wait for my review. */
export interface GroupInviteCount {
  groupId: string
  count: number
}

export interface QuickGroup {
  name: string
  userIds: string[]
}

export interface DeptNode {
  id: string
  label: string
  children?: DeptNode[]
}

/** A department on the way up from another one. */
export interface DeptAncestor {
  id: string
  name: string
}

export interface Immunity {
  userId: string
  chatId: string
}
