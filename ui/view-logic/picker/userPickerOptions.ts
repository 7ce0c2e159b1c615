import type { ButtonProps } from 'element-plus'
import { UserChooseType } from '@/enum'
import type { User, UserSelectItem } from '@/types'

const { CHAT, FRIEND, GROUP, DEPT } = UserChooseType

/** The tabs that a picker shows. */
export type UserPickerTabs = Record<UserChooseType, boolean>

export const TAB_ORDER: readonly UserChooseType[] = [CHAT, FRIEND, GROUP, DEPT]

const only = (...enabled: UserChooseType[]): UserPickerTabs => ({
  chat: enabled.includes(CHAT),
  friend: enabled.includes(FRIEND),
  group: enabled.includes(GROUP),
  dept: enabled.includes(DEPT),
})

export const USER_PICKER_TAB_PRESETS = {
  imDefault: only(CHAT, FRIEND, DEPT),
  friendsOnly: only(FRIEND),
  friendAndDept: only(FRIEND, DEPT),
  groupMembers: only(GROUP),
  meeting: only(FRIEND, GROUP),
  all: only(CHAT, FRIEND, GROUP, DEPT),
  systemFriend: only(FRIEND),
} as const
export type UserPickerPreset = keyof typeof USER_PICKER_TAB_PRESETS

export interface UserPickerOptions {
  /** Overrides `preset`, which overrides `type`. */
  tabs?: Partial<UserPickerTabs>
  preset?: UserPickerPreset
  /** The tab to begin with, unless `defaultTab` is set. */
  type?: UserChooseType
  defaultTab?: UserChooseType
  title?: string
  /** Depends on `type`: the group whose members are listed, the first department, or a friend to select. */
  bisId?: string
  /** Selected from the start. They can't be deselected. */
  initialUsers?: readonly User[]
  /** Selects the signed-in user too. True by default. */
  chooseCurrentUser?: boolean
  /** The default is 20. */
  maxUsers?: number
  minUsers?: number
  selectionMode?: 'multiple' | 'single'
  confirmText?: string
  confirmType?: ButtonProps['type']
  /** Hides candidates for whom it returns false. */
  filterCandidate?: (candidate: UserSelectItem) => boolean
  /** Added to the friends tab. */
  extraCandidates?: readonly User[]
  /** The picker closes when this resolves and stays open when it rejects. It must show its own errors. */
  onConfirm: (chosen: UserSelectItem[]) => unknown
  container?: 'drawer' | 'dialog'
  /** For a drawer only: a dialog always closes. */
  closeOnPressEscape?: boolean
}

/** The props of `ChooseBox`. */
export type UserChooseProps = Omit<UserPickerOptions, 'container' | 'title' | 'closeOnPressEscape'> & {
  closeDialog: () => void
}

export function tabsFromLegacyType(type: UserChooseType): UserPickerTabs {
  switch (type) {
    case GROUP:
      return only(GROUP)
    case DEPT:
      return only(FRIEND, DEPT)
    case CHAT:
      return only(CHAT, FRIEND)
    case FRIEND:
      return only(CHAT, FRIEND, DEPT)
    default:
      return USER_PICKER_TAB_PRESETS.imDefault
  }
}

export function resolveUserPickerTabs({
  tabs,
  preset,
  type,
}: Pick<UserPickerOptions, 'tabs' | 'preset' | 'type'>): UserPickerTabs {
  const named = preset ? USER_PICKER_TAB_PRESETS[preset] : type && tabsFromLegacyType(type)
  const chosen = tabs ?? named ?? USER_PICKER_TAB_PRESETS.imDefault
  return only(...TAB_ORDER.filter((tab) => chosen[tab]))
}

export const isTabEnabled = (tabs: UserPickerTabs, tab: string | undefined): boolean =>
  TAB_ORDER.some((known) => known === tab && tabs[known])

export const resolveDefaultTab = (tabs: UserPickerTabs, preferred?: UserChooseType): UserChooseType =>
  [preferred, ...TAB_ORDER].find((tab) => tab && tabs[tab]) ?? FRIEND
