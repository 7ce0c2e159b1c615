import type { ButtonProps } from 'element-plus'
import { UserChooseType } from '@/enum'
import type { User, UserSelectItem } from '@/types'

const { CHAT, FRIEND, GROUP, DEPT } = UserChooseType

/** Which lists a picker offers. */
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
  /** Comes before `preset`, and that before `type`. */
  tabs?: Partial<UserPickerTabs>
  preset?: UserPickerPreset
  /** What the picker is opened for; it shows that tab first unless `defaultTab` names another. */
  type?: UserChooseType
  defaultTab?: UserChooseType
  title?: string
  /**
   * What the picker is opened in: the group whose members are listed, the department that is shown first, or somebody
   * who is chosen already.
   */
  bisId?: string
  /** Chosen from the start, for good. */
  initialUsers?: readonly User[]
  /** The signed-in user is chosen for good too; so it is unless this says false. */
  chooseCurrentUser?: boolean
  /** 20 unless told otherwise. */
  maxUsers?: number
  minUsers?: number
  selectionMode?: 'multiple' | 'single'
  confirmText?: string
  confirmType?: ButtonProps['type']
  /** Leaves out everybody for whom it says false. */
  filterCandidate?: (candidate: UserSelectItem) => boolean
  /** Listed among the friends. */
  extraCandidates?: readonly User[]
  /** The picker closes when this is through, and stays open when it fails: it reports its failures by itself. */
  onConfirm: (chosen: UserSelectItem[]) => unknown
  container?: 'drawer' | 'dialog'
  /** Of a drawer; a dialog always closes. */
  closeOnPressEscape?: boolean
}

/** What the picker's own views get. */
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
