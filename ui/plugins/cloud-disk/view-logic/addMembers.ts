import { openUserPicker } from '@/components/picker/openUserPicker'
import { UserChooseType } from '@/enum'
import { useUserStore } from '@/store/userStore'
import type { User } from '@/types'
import { fetchUsersByIds } from '@/view-logic/picker/fetchUsersByIds'

interface Options {
  deptId: string
  title: string
  confirmText?: string
  /** Those who have the right already. They keep it. */
  ids: readonly string[]
  /** Whether it is still wanted when everybody is at hand. */
  isWanted: () => boolean
  take: (ids: string[]) => unknown
}

const MOST_MEMBERS = 20

/** Whom the server doesn't tell about keeps the right as well. */
const standIn = (id: string): User => ({ id, name: useUserStore().userMap.get(id)?.name ?? '' })

let isLoading = false

/** Gives a right to more people of a department. */
export async function addMembers({ deptId, title, confirmText, ids, isWanted, take }: Options): Promise<void> {
  if (isLoading) return
  isLoading = true
  const people = await fetchUsersByIds(ids)
  isLoading = false
  if (!isWanted()) return
  const known = new Map(people.map((user) => [user.id, user]))
  const { user: me } = useUserStore()
  openUserPicker({
    tabs: { dept: true },
    defaultTab: UserChooseType.DEPT,
    bisId: deptId,
    title,
    confirmText,
    initialUsers: ids.map((id) => known.get(id) ?? standIn(id)),
    chooseCurrentUser: false,
    maxUsers: Math.max(MOST_MEMBERS, ids.length),
    filterCandidate: ({ id }) => id !== me?.id,
    container: 'dialog',
    onConfirm: (chosen) => take(chosen.map(({ id }) => id)),
  })
}
