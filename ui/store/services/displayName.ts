import { ChatType } from '@/enum'
import { useFriendStore } from '@/store/friendStore'
import { useGroupStore } from '@/store/groupStore'
import { type DisplayContext, useUserStore } from '@/store/userStore'
import type { User, UserSelectItem } from '@/types'
import { stripBidiOverrides } from '@/utils/readingOrder'

/** The fields that a display name is derived from. */
export type Nameable = Profile & Partial<Pick<UserSelectItem, '__source'>>
type Profile = Partial<Pick<User, 'id' | 'name' | 'remark' | 'groupNickName' | 'loginName'>>
type Anybody = Nameable | null | undefined

/** Returns undefined for names without visible characters: they would hide the sender. */
function present(text: string | null | undefined): string | undefined {
  const name = stripBidiOverrides(text).trim()
  return /[^\s\p{Default_Ignorable_Code_Point}]/u.test(name) ? name : undefined
}

/** For friends the friend list decides: the cache may contain a deleted remark. */
export function resolveLocalFriendRemark(userId: string, remark?: string): string | undefined {
  const friend = useFriendStore().getFriend(userId)
  return friend ? present(friend.remark) : (present(useUserStore().userMap.get(userId)?.remark) ?? present(remark))
}

/** Completes the given record with what the stores know of the user. */
export function mergeDisplayProfile(user: Anybody, context: DisplayContext = 'friend'): Profile {
  if (!user) return {}
  const { id, name, remark, groupNickName, loginName } = user
  if (!id) return { name, remark, groupNickName, loginName }

  const friend = useFriendStore().getFriend(id)
  // `getMapUser` requests unknown users from the server: only needed without any name.
  const isKnown = typeof name === 'string' || friend !== undefined
  const { userMap, getMapUser } = useUserStore()
  const cached = isKnown ? userMap.get(id) : getMapUser(id)
  return {
    id,
    name: name ?? friend?.name ?? cached?.name,
    remark: resolveLocalFriendRemark(id, remark),
    groupNickName: present(groupNickName) ?? (context === 'group' ? undefined : present(cached?.groupNickName)),
    loginName: present(loginName) ?? present(cached?.loginName) ?? present(friend?.loginName),
  }
}

export const applyDisplayPriority = (profile: Profile, context: DisplayContext): string =>
  (context === 'group' ? present(profile.groupNickName) : undefined) ??
  present(profile.remark) ??
  present(profile.name) ??
  present(profile.loginName) ??
  present(profile.id) ??
  ''

/** Decides which of a user's names is shown. All views use it. */
export const resolveUserDisplayName = (user: Anybody, context: DisplayContext = 'friend'): string =>
  applyDisplayPriority(mergeDisplayProfile(user, context), context)

export const displayInFriendContext = (user: Anybody): string => resolveUserDisplayName(user, 'friend')
export const displayInGroupContext = (user: Anybody): string => resolveUserDisplayName(user, 'group')

/** For texts that others may read, such as mentions: without the remark, which is private. */
export const publicName = (user: Anybody, context: DisplayContext = 'friend'): string =>
  applyDisplayPriority({ ...mergeDisplayProfile(user, context), remark: undefined }, context)

/** Sets the remark of a loaded profile to the one of the friend list. */
export const mergeLoadedUserFriendRemark = <T extends User>(user: T): T => ({
  ...user,
  remark: resolveLocalFriendRemark(user.id, user.remark),
})

export function resolveSelectItemDisplayName(item: Anybody): string {
  if (item?.__source === 'chat') return present(item.name) ?? ''
  return resolveUserDisplayName(item, item?.__source === 'group' ? 'group' : 'friend')
}

const distinct = (keys: (string | undefined)[]): string[] => [
  ...new Set(keys.map(present).filter((key) => key !== undefined)),
]

/** The texts in which a search looks for a user. */
export function buildDisplaySearchKeys(user: Anybody, context: DisplayContext = 'friend'): string[] {
  if (!user) return []
  if (user.__source) return distinct([resolveSelectItemDisplayName(user), user.name, user.remark, user.groupNickName])
  const profile = mergeDisplayProfile(user, context)
  const { name, remark, groupNickName, loginName } = profile
  const inGroup = context === 'group' ? [groupNickName] : []
  return distinct([applyDisplayPriority(profile, context), name, remark, ...inGroup, loginName])
}

export const buildGroupDisplaySearchKeys = (user: Anybody): string[] => buildDisplaySearchKeys(user, 'group')

/** The name above a message, or another one of its sender. */
export function resolveSenderDisplayName(
  userId: string,
  chatType: ChatType,
  groupId?: string,
  nameOf = resolveUserDisplayName,
): string {
  if (!userId) return ''
  if (chatType !== ChatType.GROUP) return nameOf({ id: userId }, 'friend')
  const member = useGroupStore().getMember(groupId, userId)
  const { userMap, getMapUser } = useUserStore()
  const cached = member ? userMap.get(userId) : getMapUser(userId)
  return nameOf({ ...cached, ...member, id: userId }, 'group')
}

/** The display name for the user store, which can't import this file. */
export const resolveCachedDisplayName = (profile: Nameable, context: DisplayContext, groupId?: string): string =>
  profile.id && context === 'group' && groupId
    ? resolveSenderDisplayName(profile.id, ChatType.GROUP, groupId)
    : resolveUserDisplayName(profile, context)
