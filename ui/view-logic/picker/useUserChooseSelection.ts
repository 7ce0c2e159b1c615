import { storeToRefs } from 'pinia'
import { computed, ref, shallowReactive, shallowRef, watch } from 'vue'
import { useI18n } from 'vue-i18n'
import { messageWarning } from '@/constants/toasts'
import { useUserStore } from '@/store/userStore'
import type { UserSelectItem } from '@/types'
import { createLatestGuard } from '@/utils/async'
import { createSelectItemFromUser } from './selectItems'
import type { UserChooseProps } from './userPickerOptions'

const idsOf = (users: readonly Pick<UserSelectItem, 'id'>[] = []): Set<string> => new Set(users.map(({ id }) => id))

/** The selection of a user picker, in the order of choosing. Some people are selected from the start and stay. */
export function useUserChooseSelection(props: UserChooseProps) {
  const { t } = useI18n()
  const { user: currentUser } = storeToRefs(useUserStore())

  const ids = shallowRef<readonly string[]>([])
  /** Every user who was listed or selected, by id. */
  const selectedUserMap = shallowReactive(new Map<string, UserSelectItem>())
  const chosenIds = computed(() => new Set(ids.value))
  const isUserSelected = ({ id }: Pick<UserSelectItem, 'id'>): boolean => chosenIds.value.has(id)

  const isSingleMode = computed(() => props.selectionMode === 'single')
  const maxSelectCount = computed(() => Math.max(1, props.maxUsers ?? 20))

  const fixedUsers = computed(() => {
    const own = props.chooseCurrentUser && currentUser.value
    return [
      ...(own ? [createSelectItemFromUser(own, 'currentUser')] : []),
      ...(props.initialUsers ?? []).map((user) => createSelectItemFromUser(user, 'initial')),
    ]
  })
  const fixedIds = computed(() => idsOf(fixedUsers.value))
  const initialIds = computed(() => idsOf(props.initialUsers))

  const selectedUserIds = computed({
    get: () => ids.value,
    set(wanted) {
      const max = maxSelectCount.value
      const next = isSingleMode.value ? wanted.slice(-1) : wanted
      if (wanted.length > max) {
        messageWarning(t('userSelect.messages.maxLimit', { max }))
      } else if (ids.value.some((id) => fixedIds.value.has(id) && !next.includes(id))) {
        messageWarning(t(`userSelect.messages.${props.chooseCurrentUser ? 'protectedCurrent' : 'protectedInitial'}`))
      } else {
        ids.value = next
      }
    },
  })
  const selectedUsers = computed(() => ids.value.flatMap((id) => selectedUserMap.get(id) ?? []))

  function cacheUsers(users: readonly UserSelectItem[]): void {
    for (const user of users) selectedUserMap.set(user.id, user)
  }

  function syncPresetSelection(): void {
    cacheUsers(fixedUsers.value)
    selectedUserIds.value = [...new Set([...fixedIds.value, ...ids.value])]
  }
  watch(fixedUsers, syncPresetSelection, { immediate: true })

  const isConfirming = ref(false)
  const guard = createLatestGuard()

  async function handleConfirm(): Promise<void> {
    if (isConfirming.value) return
    const { minUsers: min = 0 } = props
    if (!ids.value.length) return messageWarning(t('userSelect.messages.selectAtLeastOne'))
    if (ids.value.length < min) return messageWarning(t('userSelect.messages.minLimit', { min }))

    isConfirming.value = true
    const isCurrent = guard.start()
    try {
      await props.onConfirm(selectedUsers.value)
      // The user may have closed this picker during the request and opened another.
      if (isCurrent()) props.closeDialog()
    } catch (error) {
      console.error('The choice was not taken:', error)
    } finally {
      isConfirming.value = false
    }
  }

  return {
    selectedUserIds,
    selectedUsers,
    maxSelectCount,
    isMaxSelected: computed(() => ids.value.length >= maxSelectCount.value),
    isConfirming,
    isInitialUser: ({ id }: Pick<UserSelectItem, 'id'>): boolean => initialIds.value.has(id),
    isLockedUser: (user: Pick<UserSelectItem, 'id'>): boolean => fixedIds.value.has(user.id) && isUserSelected(user),
    cacheUsers,
    addSelectedUser(user: UserSelectItem): void {
      cacheUsers([user])
      if (!isUserSelected(user)) selectedUserIds.value = [...ids.value, user.id]
    },
    removeUser(id: string): void {
      selectedUserIds.value = ids.value.filter((chosen) => chosen !== id)
    },
    handleConfirm,
  }
}
