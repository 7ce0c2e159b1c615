import type { Flag, Group, GroupForm, QuickGroup, User } from '@/types'
import { path } from '@/utils/path'
import { FetchRequest } from './FetchRequest'

/** Serializes only the fields of the form, even if `group` has more. */
function formText(group: GroupForm): string {
  const { name, avatar, openInvite, inviteCheck, prohibition, prohibitFriend, announcement } = group
  return JSON.stringify({ name, avatar, openInvite, inviteCheck, prohibition, prohibitFriend, announcement })
}

export class GroupApi {
  static url = '/tiq/server/groups'

  static list() {
    return FetchRequest.get<Group[]>(this.url, true)
  }
  static get(id: string) {
    return FetchRequest.get<Group>(this.url + path`/${id}`, true)
  }
  static users(id: string) {
    return FetchRequest.get<User[]>(this.url + path`/${id}/users`, true)
  }
  /** Returns undefined if no member is muted. */
  static mutedUsers(id: string) {
    return FetchRequest.get<string[] | undefined>(this.url + path`/${id}/muted-users`, true)
  }

  static save(group: GroupForm) {
    return FetchRequest.post<Group>(this.url, formText(group), true)
  }
  static update(group: GroupForm & Pick<Group, 'id'>) {
    return FetchRequest.patch(this.url + path`/${group.id}`, formText(group), true)
  }
  static updateGroupName(id: string, name: string) {
    return FetchRequest.patch(`${this.url}/name`, JSON.stringify({ id, name }), true)
  }
  static quickGroup(quickGroup: QuickGroup) {
    return FetchRequest.post(`${this.url}/quickGroup`, JSON.stringify(quickGroup), true)
  }
  /** Disbands the group; only for its owner. */
  static delete(id: string) {
    return FetchRequest.del(this.url + path`/${id}`, '', true)
  }
  static exit(id: string) {
    return FetchRequest.del(this.url + path`/${id}/exit`, '', true)
  }

  /** An empty response means that all additions wait for review. */
  static addUsers(id: string, userIds: string[]) {
    return FetchRequest.post<unknown[]>(this.url + path`/${id}/users`, JSON.stringify(userIds), true)
  }
  static deleteUsers(id: string, userIds: string[]) {
    return FetchRequest.del(this.url + path`/${id}/users`, JSON.stringify(userIds), true)
  }
  /** Makes another member the owner. */
  static transference(id: string, userId: string) {
    return FetchRequest.post(this.url + path`/${id}/transference/${userId}`, '', true)
  }
  static updateMemberProhibition(id: string, userId: string, prohibition: Flag) {
    return FetchRequest.patch(
      this.url + path`/${id}/users/${userId}/prohibition`,
      JSON.stringify({ prohibition }),
      true,
    )
  }

  static updateMyNickname(groupId: string, nickName: string) {
    return FetchRequest.put(this.url + path`/${groupId}/users/me/nickname`, JSON.stringify({ nickName }), true)
  }
  static clearMyNickname(groupId: string) {
    return FetchRequest.del(this.url + path`/${groupId}/users/me/nickname`, '', true)
  }
}
