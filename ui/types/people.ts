import type { ChatType } from '@/enum'
import type { Flag } from './message'

export interface User {
  id: string
  name: string
  loginName?: string
  avatar?: string
  remark?: string
  /** The nickname in the group whose member list contains this record. */
  groupNickName?: string
  sex?: string
  mobile?: string
  email?: string
  deptId?: string
  canAddFriend?: Flag
  needChangePassword?: boolean
}

/** An entry of the user picker: a user or a group chat. */
export interface UserSelectItem extends User {
  /** "group" only for group chats, not for members of a group. */
  chatType: ChatType
  /** The list that the entry comes from; decides which name is shown. */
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

/** The settings that the owner of a group edits. */
export type GroupForm = Required<
  Pick<Group, 'name' | 'avatar' | 'openInvite' | 'inviteCheck' | 'prohibition' | 'prohibitFriend' | 'announcement'>
>

/** A friend request, received or sent. Friends themselves are `User` records. */
export interface Friend {
  id: string
  /** The sender of the request. */
  userId: string
  /** The receiver of the request. */
  friendId: string
  message?: string
  state?: string
  createTime?: string
  groupId?: string
}

export type NewFriendRequest = Pick<Friend, 'friendId' | 'userId' | 'message' | 'groupId'>

export type FriendStatus =
  'SUCCESS' | 'ALREADY_FRIEND' | 'ALREADY_REQUEST' | 'NOT_ALLOW_FRIEND' | 'GROUP_PROHIBIT_FRIEND' | 'WAIT_CHECK'

/** The response to a friend request; the server sends the code in either form. */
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

/** The number of join requests of a group that the user has to review. */
export interface GroupInviteCount {
  groupId: string
  count: number
}

export interface QuickGroup {
  name: string
  userIds: string[]
}

export interface Dept {
  id: string
  label: string
  children?: Dept[]
}

/** A department above another one. */
export interface DeptAncestor {
  id: string
  name: string
}

export interface Immunity {
  userId: string
  chatId: string
}
