import { openUserPicker } from '@/components/picker/openUserPicker'
import { UserChooseType } from '@/enum'
import { useUserStore } from '@/store/userStore'
import type { User } from '@/types'
import { fetchUsersByIds } from '@/view-logic/picker/fetchUsersByIds'

interface Options {
  deptId: string
  title: string
  confirmText?: string
  /** The members who have the permission already. */
  ids: readonly string[]
  /** Whether to open the picker once the members are loaded. */
  isCurrent: () => boolean
  take: (ids: string[]) => unknown
}

const MAX_MEMBERS = 20

/** A member whom the server didn't return must not lose the permission. */
const placeholderUser = (id: string): User => ({ id, name: useUserStore().userMap.get(id)?.name ?? '' })

let isLoading = false

/** Lets the user pick who has a permission in a department. */
export async function addMembers({ deptId, title, confirmText, ids, isCurrent, take }: Options): Promise<void> {
  if (isLoading) return
  isLoading = true
  const loadedMembers = await fetchUsersByIds(ids)
  isLoading = false
  if (!isCurrent()) return
  const membersById = new Map(loadedMembers.map((user) => [user.id, user]))
  const { user: me } = useUserStore()
  openUserPicker({
    tabs: { dept: true },
    defaultTab: UserChooseType.DEPT,
    bisId: deptId,
    title,
    confirmText,
    initialUsers: ids.map((id) => membersById.get(id) ?? placeholderUser(id)),
    chooseCurrentUser: false,
    maxUsers: Math.max(MAX_MEMBERS, ids.length),
    filterCandidate: ({ id }) => id !== me?.id,
    container: 'dialog',
    onConfirm: (chosen) => take(chosen.map(({ id }) => id)),
  })
}
