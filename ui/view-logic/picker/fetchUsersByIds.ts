import { UserApi } from '@/api/UserApi'
import type { User } from '@/types'

/** Loads people by id, in the given order. Skips those that fail to load. */
export async function fetchUsersByIds(ids: readonly string[]): Promise<User[]> {
  const answers = await Promise.allSettled(ids.map((id) => UserApi.getUser(id)))
  return answers.flatMap((answer) => {
    if (answer.status === 'fulfilled') return answer.value ?? []
    console.warn('User not loaded:', answer.reason)
    return []
  })
}
