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

export interface DeptNode {
  id: string
  label: string
  children?: DeptNode[]
}

export interface Immunity {
  userId: string
  chatId: string
}
