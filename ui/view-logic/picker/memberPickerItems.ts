import { ChatType } from '@/enum'
import { hookTranslate } from '@/locales'
import {
  buildDisplaySearchKeys,
  displayInFriendContext,
  resolveSelectItemDisplayName,
} from '@/store/services/displayName'
import { useUserStore } from '@/store/userStore'
import type { User, UserSelectItem } from '@/types'

export interface MemberPickerItem {
  id: string
  name: string
  avatar?: string
  subtitle?: string
  tag?: string
  tagVariant?: 'group' | 'friend'
  /** Texts to search. The default is the name. */
  searchKeys?: readonly string[]
  /** Looks selected even if it isn't. */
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
 * Converts candidates to rows. Names are resolved on first use, which is faster for thousands of people. `tag` is for
 * people: groups have their own.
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

/** Converts users from a server search. */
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
