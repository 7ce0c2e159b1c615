import { GroupApi } from '@/api/GroupApi'
import { isGroupAccessDeniedError } from '@/api/TiqApiError'
import { hookTranslate } from '@/locales'
import type { Group, User } from '@/types'
import { resolveGroupAccessDeniedMessage } from './groupAccess'

export interface GroupMutedUsers {
  mutedUserIds: string[]
  accessDenied: boolean
  /** The reason why the server denied access. */
  accessDeniedMessage: string | null
  /** Any other error. */
  error: unknown
}

export interface GroupDetailBundle extends GroupMutedUsers {
  group: Group | null
  users: User[]
  isMaster: boolean
  /** False only when the server denied the access or its member list lacks the user, never because a load failed. */
  isMember: boolean
}

/** Loads the group, its members and the muted members. Never rejects: errors are part of the result. */
export async function loadGroupDetailBundle(groupId: string, currentUserId?: string): Promise<GroupDetailBundle> {
  const [group, users, muted] = await Promise.allSettled([
    GroupApi.get(groupId),
    GroupApi.users(groupId),
    GroupApi.mutedUsers(groupId),
  ])
  const failures = [group, users, muted].flatMap((result) => (result.status === 'rejected' ? [result.reason] : []))
  const denial = failures.find(isGroupAccessDeniedError)
  const error = [group, users].find(
    (result) => result.status === 'rejected' && !isGroupAccessDeniedError(result.reason),
  )
  if (muted.status === 'rejected' && !isGroupAccessDeniedError(muted.reason))
    console.error('Muted members not loaded:', muted.reason)

  const members = users.status === 'fulfilled' ? (users.value ?? []) : []
  const isListed = users.status === 'rejected' || members.some((member) => member.id === currentUserId)
  const isMember = !denial && !!currentUserId && isListed
  const detail = group.status === 'fulfilled' ? group.value : null
  return {
    group: detail,
    users: members,
    mutedUserIds: muted.status === 'fulfilled' ? (muted.value ?? []) : [],
    isMaster: !!currentUserId && detail?.master === currentUserId,
    isMember,
    accessDenied: !!denial,
    accessDeniedMessage: denial
      ? resolveGroupAccessDeniedMessage(denial)
      : currentUserId && !isMember
        ? hookTranslate('chat.detail.notGroupMemberTitle')
        : null,
    error: error?.status === 'rejected' ? error.reason : null,
  }
}

export async function loadGroupMutedUserIds(groupId: string): Promise<GroupMutedUsers> {
  const none = { mutedUserIds: [], accessDenied: false, accessDeniedMessage: null, error: null }
  try {
    return { ...none, mutedUserIds: (await GroupApi.mutedUsers(groupId)) ?? [] }
  } catch (error) {
    return isGroupAccessDeniedError(error)
      ? { ...none, accessDenied: true, accessDeniedMessage: resolveGroupAccessDeniedMessage(error) }
      : { ...none, error }
  }
}
