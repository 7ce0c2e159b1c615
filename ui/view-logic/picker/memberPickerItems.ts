import { ChatType } from '@/enum'
import { hookTranslate } from '@/locales'
import {
  buildDisplaySearchKeys,
  displayInFriendContext,
  resolveSelectItemDisplayName,
} from '@/store/services/displayName'
import { useUserStore } from '@/store/userStore'
import type { User, UserSelectItem } from '@/types'

/** A row of `MemberPicker`. */
export interface MemberPickerItem {
  id: string
  name: string
  avatar?: string
  subtitle?: string
  tag?: string
  tagVariant?: 'group' | 'friend'
  /** What the search finds it by; the name alone without them. */
  searchKeys?: readonly string[]
  /** Looks chosen whether it is or not. */
  highlighted?: boolean
  disabled?: boolean
  isGroup?: boolean
}

type Tag = Pick<MemberPickerItem, 'tag' | 'tagVariant'>

interface SelectItemOptions extends Tag {
  highlighted?: (item: UserSelectItem) => boolean
  disabled?: (item: UserSelectItem) => boolean
}

/**
 * Naming thousands takes longer than listing them, so everybody gets their name when they are seen or searched for. The
 * tag is for people; groups have their own.
 */
export const mapUserSelectItems = (
  items: readonly UserSelectItem[],
  { highlighted, disabled, ...tag }: SelectItemOptions = {},
): MemberPickerItem[] =>
  items.map((item) => {
    const isGroup = item.chatType === ChatType.GROUP
    let searchKeys: readonly string[] | undefined
    return {
      ...(isGroup ? { tag: hookTranslate('chat.forward.type.group'), tagVariant: 'group' } : tag),
      id: item.id,
      get name() {
        return resolveSelectItemDisplayName(item)
      },
      get searchKeys() {
        searchKeys ??= buildDisplaySearchKeys(item)
        return searchKeys
      },
      avatar: item.avatar,
      isGroup,
      highlighted: highlighted?.(item),
      disabled: disabled?.(item),
    }
  })

interface UserOptions extends Tag {
  subtitle?: (user: User) => string | undefined
}

/** People as a search of the server finds them. */
export const mapUsersToPickerOptions = (
  users: readonly User[],
  { subtitle, ...tag }: UserOptions = {},
): MemberPickerItem[] =>
  users.map((user) => {
    const profile = { ...useUserStore().userMap.get(user.id), ...user }
    return {
      ...tag,
      id: user.id,
      name: displayInFriendContext(profile),
      avatar: user.avatar,
      searchKeys: buildDisplaySearchKeys(profile),
      subtitle: subtitle?.(user),
    }
  })
